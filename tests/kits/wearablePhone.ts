import { vi } from "vitest";
import type { NewMeasureSession } from "@/features/nights/deviceCore/live/receivers";

type All<Modules extends readonly unknown[]> = Modules extends readonly [infer First, ...infer Rest]
  ? First & All<Rest>
  : unknown;

const loadModules = () =>
  Promise.all([
    import("@/features/nights/wearables/join"),
    import("@/features/nights/deviceCore/deviceManager"),
    import("@/features/nights/deviceCore/registry"),
    import("@/features/nights/deviceCore/links/connect"),
    import("@/features/nights/deviceCore/live/deviceView"),
    import("@/features/nights/deviceCore/live/measure"),
    import("@/features/nights/deviceCore/nights/pulls"),
    import("@/features/nights/deviceCore/live/receivers"),
    import("@/features/nights/deviceCore/nights/sleepFeeds"),
    import("@/features/nights/deviceCore/nights/sleepPulls"),
    import("@/features/nights/devices/liveSensor"),
    import("@/features/nights/sleep/nightStore"),
    import("@/features/nights/sleep/observationStore"),
    import("@/features/user/consent/consentStore"),
  ]);
// Each start loads the modules anew. The first time takes longest: before any test's time runs.
await loadModules();
vi.resetModules();

/**
 * The app with its real device store and sleep data over the simulated devices, started anew on a clock that only the test
 * moves. `prepare` puts the devices within reach.
 */
export async function openPhone(
  prepare: (phone: typeof import("@simulator/phone").phone) => void,
  now = "2026-06-08T08:00:00+08:00",
) {
  vi.useFakeTimers({ now: new Date(now) });
  vi.resetModules();
  const { phone } = await import("@simulator/phone");
  prepare(phone);
  const modules = await loadModules();
  const app = Object.assign({}, ...modules) as All<typeof modules>;
  const measurements: NewMeasureSession[] = [];
  app.registerMeasureStore({
    persistMeasureSession: async (session) => void measurements.push(session),
    getMeasureHistory: async () => [],
  });
  app.registerDeviceFamilies(app.wearables.deviceFamilies ?? []);
  app.startDeviceFeeds();
  await app.updatePrivacyConsent({ deviceHealthData: true });
  return { ...app, phone, measurements };
}

export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** How the work ends within the time: its answer or what its failure says; undefined while it hasn't. */
export async function outcome(work: Promise<unknown>, ms = 30_000): Promise<unknown> {
  let end: unknown;
  work.then(
    (value) => {
      end = value ?? "done";
    },
    (failure: Error) => {
      end = failure.message;
    },
  );
  await pass(ms);
  return end;
}
