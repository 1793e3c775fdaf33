import { vi } from "vitest";
import type { RunningServer } from "../server/app";

// Each start loads the app anew. The first time takes longest: before any test's time runs.
await import("@/app/start");
vi.resetModules();

export const CODE = "246810";
export type Disk = Map<string, Map<string, string>>;

/** Starts the app in this process, on a new phone's disk or on one that it was killed on. */
export async function startApp(server: Pick<RunningServer, "url">, disk: Disk = new Map()) {
  vi.resetModules();
  vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", server.url);
  (globalThis as { phoneDisk?: Disk }).phoneDisk = disk;
  (await import("@/app/start")).joinFeatures();
  const [account, operations, session, accountProfile, sync, domains, push, pull, profile, persona, devices] =
    await Promise.all([
      import("@/features/user/account/loginActions"),
      import("@/features/user/account/accountOperations"),
      import("@/features/user/account/session"),
      import("@/features/user/account/accountProfile"),
      import("@/features/user/sync/syncService"),
      import("@/features/user/sync/domains"),
      import("@/features/user/sync/push"),
      import("@/features/user/sync/pull"),
      import("@/features/user/profile/profileStore"),
      import("@/features/user/profile/personaStore"),
      import("@/features/nights/devices/userDevices"),
    ]);
  const [consent, nights, stores, storage, { phone }] = await Promise.all([
    import("@/features/user/consent/consentStore"),
    import("@/features/nights/sleep/nightStore"),
    import("@/core/storedState"),
    import("@/platform/kv"),
    import("@simulator/phone"),
  ]);
  return {
    disk,
    hardware: phone,
    ...operations,
    ...session,
    ...accountProfile,
    ...sync,
    ...domains,
    ...push,
    ...pull,
    ...profile,
    ...persona,
    ...devices,
    ...consent,
    ...nights,
    ...stores,
    ...storage,
    async logIn(number: string) {
      await account.requestLoginSmsCode(number);
      return account.loginWithPhoneSms(number, CODE);
    },
    /** Edits some fields of the profile, as its form does. */
    async edit(fields: object) {
      await profile.saveUserProfile({ ...(await profile.loadUserProfile()), ...fields });
    },
    deviceNames: async () => (await devices.getUserDevices()).map(({ deviceId }) => deviceId).sort(),
  };
}

export type App = Awaited<ReturnType<typeof startApp>>;

/** What the server holds of a domain, whoever owns it. */
export const copiesOf = (server: RunningServer, domain: string): unknown[] =>
  server.store
    .list<{ domain: string; data: unknown }>("domain")
    .filter(({ value }) => value.domain === domain)
    .map(({ value }) => value.data);
