import type { EcgHand } from "@/platform/healthwearModule.types";
import { healthwearNative } from "../healthwearNative";
import { createEcgRecords } from "./ecgRecords";
import { createEcgRun } from "./ecgRun";
import { createEcgState } from "./ecgState";

/** All that a panel does with the band's ECGs. What the panel shows is forgotten when it closes. */
export function createEcg() {
  const state = createEcgState();
  const records = createEcgRecords(state);
  const run = createEcgRun(state, records);
  return {
    ...{ get: state.get, subscribe: state.subscribe, wave: state.wave },
    ...{ start: run.start, stop: run.stop, goOn: run.goOn },
    ...{ refresh: records.refresh, list: records.list, show: records.show, fetch: records.fetch },
    open(): () => void {
      const releases = [records.open(), run.open()];
      return () => {
        for (const release of releases) release();
      };
    },
    /** The hand that wears the band. */
    choose(hand: EcgHand): void {
      state.change({ hand });
      healthwearNative.setEcgHandWear(hand).catch(() => undefined);
    },
  };
}

export type Ecg = ReturnType<typeof createEcg>;
