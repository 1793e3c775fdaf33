/*
 * Loads the account modules afresh and puts a stubbed `fetch` under them, so that a test can play
 * out logins and account changes without a network. Requests are noted in `sent` and answered from
 * `scripts`; the returned object shares both with the stub, so a test may add or replace an answer
 * at any time after the start. The disk is handed over through `globalThis` before the modules
 * load. Giving one phone's `disk` to the next start plays a restart on the same stored data.
 */
import { vi } from "vitest";
import type { SessionHooks } from "@/features/user/account/sessionHooks";

interface SentRequest {
  /**
   * Method and path, such as "GET /auth/me"; the same text is the key in `scripts`.
   */
  call: string;
  token: string | undefined;
  body: unknown;
}

/** What the server answers to a call; work that it awaits happens while the request is under way. */
type Script = (request: SentRequest, signal: AbortSignal) => Response | Promise<Response>;
export type Disk = Map<string, Map<string, string>>;

export const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status });

/**
 * Base64 with its trailing "=" cut off; `btoa` throws on characters beyond Latin-1, so ids in
 * tokens must stay within it.
 */
const encode = (value: unknown) => btoa(JSON.stringify(value)).replace(/=+$/, "");
/** A token as the server issues it; `secondsLeft` until it expires. */
export const tokenOf = (type: "guest" | "user", sub: string, secondsLeft = 86_400) =>
  `head.${encode({ type, sub, exp: Date.now() / 1000 + secondsLeft })}.${Math.random()}`;

/** Starts the session's code alone, on a phone of its own, against a scripted server. */
export async function startPhone(hooks: Partial<SessionHooks> = {}, disk: Disk = new Map()) {
  // Must come before the imports: without it they would return modules that still hold the state
  // of an earlier phone.
  vi.resetModules();
  vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", "https://api.test/");
  (globalThis as { phoneDisk?: Disk }).phoneDisk = disk;
  const modules = await Promise.all([
    import("@/features/user/account/session"),
    import("@/features/user/account/captures"),
    import("@/features/user/account/insightScope"),
    import("@/features/user/account/markers"),
    import("@/features/user/account/login"),
    import("@/features/user/account/loginActions"),
    import("@/features/user/account/accountOperations"),
    import("@/features/user/account/accountEntryMode"),
    import("@/features/user/account/entryGate"),
    import("@/features/user/account/serverCall"),
    import("@/features/user/account/bannedUser"),
    import("@/features/user/account/pushRegistration"),
  ]);
  const { joinSession } = await import("@/features/user/account/sessionHooks");
  const { sessionState } = await import("@/features/user/account/sessionState");
  const { beginAccountDataReset } = await import("@/core/accountReset");
  const { phone } = await import("@simulator/phone");
  joinSession({ resetLocalAccountData: async () => true, ...hooks });

  const sent: SentRequest[] = [];
  const scripts: Record<string, Script> = {
    "POST /auth/guest": () => json({ token: tokenOf("guest", "g1") }),
    "GET /auth/me": () => json({ profile: { userId: "a" } }),
  };
  vi.stubGlobal("fetch", async (address: string, init: RequestInit & { signal: AbortSignal }) => {
    const { method, headers, body, signal } = init;
    const call = `${method} ${address.replace("https://api.test", "")}`;
    const token = new Headers(headers).get("Authorization")?.replace("Bearer ", "");
    const request = { call, token, body: typeof body === "string" ? JSON.parse(body) : undefined };
    sent.push(request);
    // Rejects once the caller aborts, so that a script which hangs still ends its request. An
    // abort that came earlier fires no event, which is why the signal is also checked directly
    // below.
    const cut = new Promise<never>((_, reject) => signal.addEventListener("abort", () => reject(signal.reason)));
    signal.throwIfAborted();
    // A call without a script gets a 404. After an abort the script runs on, but its answer is
    // dropped.
    return Promise.race([scripts[call]?.(request, signal) ?? json({}, 404), cut]);
  });

  const guests = await import("@/features/user/account/guestMerge");
  // The names follow the order of the imports above; a module added in between shifts all those
  // after it.
  const [session, captures, scope, markers, login, actions, operations, mode, gate, server, banned, push] = modules;
  return {
    ...{ ...session, ...captures, ...scope, ...markers, ...login, ...actions, ...operations },
    ...{ ...guests, ...mode, ...gate, ...server, ...banned, ...push },
    ...{ sessionState, beginAccountDataReset, hardware: phone, disk, sent, scripts },
    calls: () => sent.map(({ call }) => call),
    /** Who is in: the stored token's owner, the owner of what is on screen, and who is remembered. */
    async owners() {
      const { insightOwnerKey } = await import("@/features/user/account/token");
      const token = await session.getApiToken();
      return [token && insightOwnerKey(token), scope.getSleepInsightScope()?.ownerKey, await markers.getLastUserId()];
    },
    /** Logs in as this user, with whatever the server then does. */
    logInAs(userId: string) {
      // The script stays in place, so later logins by SMS get this user too, until another
      // replaces it.
      scripts["POST /auth/sms/login"] = () => json({ token: tokenOf("user", userId), isNewUser: false });
      return login.loginByPhoneSms("13800138000", "246810");
    },
  };
}

export type TestPhone = Awaited<ReturnType<typeof startPhone>>;
