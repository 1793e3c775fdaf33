import { useEffect, useRef, useState } from "react";
import { countHealthRecords } from "@/features/nights/health/healthData";
import { alert } from "@/platform/alert";
import { agreesTo, DATA_STEPS, type DataAction } from "./dataActions";

/** One thing at a time: a second tap must not start another export, nor ask the same question twice. */
export function useDataActions() {
  const [work, setWork] = useState<{ action: DataAction; text: string } | null>(null);
  const isBusy = useRef(false);
  const [records, setRecords] = useState({ measurements: 0, ecgs: 0 });

  const count = () => void countHealthRecords().then(setRecords);
  useEffect(count, []);

  async function go(action: DataAction) {
    const { ask, working, act, failure } = DATA_STEPS[action];
    if (ask) {
      setWork({ action, text: "稍等…" });
      const question = await ask();
      setWork(null);
      if (!(await agreesTo(question))) return;
    }
    setWork({ action, text: working });
    await act().catch(() => alert(...failure));
  }

  function run(action: DataAction) {
    if (isBusy.current) return;
    isBusy.current = true;
    void go(action).finally(() => {
      isBusy.current = false;
      setWork(null);
      count();
    });
  }
  return { work, records, run };
}
