/*
 * Answers two questions about the user's night: how it stands now, and what his bed recorded of a
 * finished one. The live answer starts from the programme, which advance may first complete, and
 * joins the sorted button events with what a proved device sees. The prefill needs no programme:
 * it takes recordedNight of an owned bed and turns its minutes into diary buckets.
 */
import { shanghaiClock } from "@/core/time";
import { getSleepNightDate } from "@/features/nights/sleep/nightDate";
import { minutesToBucket } from "@/features/user/planMode/diaryRules";
import { isInNightWindow, planModeFromState } from "@/features/user/planMode/planPolicy";
import { serverNow } from "../clock";
import type { Answer, Call } from "../http";
import type { Bed } from "../iot/bed";
import { bedOf, isProved } from "./devices";
import { recordedNight } from "./nights";
import { advance, eventsOf, planFor, readMember, todayOf } from "./programme";

/** The night as it goes: what a proved bed sees, and what the user's buttons said. */
export function nightStatus({ store, subject }: Call): Answer {
  const user = subject?.sub ?? "";
  const programme = advance(store, user);
  if (!programme) return { json: { status: null } };
  const now = serverNow(store);
  const plan = planFor(programme, todayOf(store));
  const mode = planModeFromState({ plan, flags: { modeKillSwitch: readMember(store, user).modeKillSwitch } });
  const nightDate = getSleepNightDate(now);
  // The last of these steps decides whether the user is up, so the order matters: after leave_bed
  // at 02:10 and return_bed at 02:20 he counts as back.
  const steps = eventsOf(store, user, programme)
    .filter((event) => event.nightDate === nightDate && ["leave_bed", "return_bed"].includes(event.kind))
    .sort((a, b) => (a.occurredAt < b.occurredAt ? -1 : 1));
  // Only the first proved device is asked. When bedOf finds no bed for it, state is unknown and
  // source null, though prompts may still be enabled.
  const device = plan.devices.find((item) => isProved(store, item, "realTimePresence"));
  const bed = device && bedOf(store, device);
  const isUp = steps.at(-1)?.kind === "leave_bed";
  const seen = bed?.people.some(Boolean) ? "in_bed" : "out_of_bed";
  return {
    json: {
      status: {
        nightDate,
        inWindow: isInNightWindow(mode, now),
        promptsEnabled: Boolean(device && isProved(store, device, "awakeEvidence")) && !plan.nightPrefs.promptsOff,
        // It watches only: nobody here wakes anybody.
        shadow: true,
        state: bed?.isOn ? seen : "unknown",
        userOutByButton: isUp && steps.at(-1)?.source === "button",
        source: bed ? { fresh: bed.isOn, tier: bed.productKey === "qel_ip" ? "pillow" : "mattress" } : null,
        prompt: null,
      },
    },
  };
}

const NO_PREFILL = {
  ...{ available: false, tier: "", bedTime: null, wakeTime: null, solBucket: null, wasoBucket: null },
  ...{ leaveCount: null, coverage: null, lowConfidence: false, soundPromptsToReview: [] },
};

/** What the user's own bed guesses of a night, for his diary. */
export function nightPrefill({ store, subject, query }: Call): Answer {
  const nightDate = query.get("nightDate") ?? shanghaiClock(serverNow(store)).date;
  const beds = store.list<Bed>("bed").filter(({ value }) => value.owner === subject?.sub);
  // Beds without a whole night are dropped and the first one left wins; a second bed is not merged
  // in.
  const [found] = beds.flatMap(({ value: { sn, productKey } }) => {
    const night = recordedNight(store, { kind: productKey, id: sn }, nightDate);
    return night ? [{ night, productKey }] : [];
  });
  if (!found) return { json: { prefill: NO_PREFILL } };
  const { bedTime, wakeTime, solMin, wasoMin } = found.night;
  // Later spreads win, so what is not named here keeps its value from NO_PREFILL.
  const prefill = {
    ...{ ...NO_PREFILL, available: true, tier: found.productKey === "qel_ip" ? "pillow" : "mattress" },
    ...{ bedTime, wakeTime, solBucket: minutesToBucket(solMin), wasoBucket: minutesToBucket(wasoMin) },
    ...{ leaveCount: 0, coverage: 1 },
  };
  return { json: { prefill } };
}
