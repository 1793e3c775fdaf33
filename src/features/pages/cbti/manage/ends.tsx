/*
 * Two ways out of the plan: leaving it for a chosen reason, and withdrawing the consent to health
 * data. Each asks once more before it sends anything, here in place of its button or in a system
 * dialog. Both then wait for the shared plan actions to answer, and close and show a toast only on
 * success.
 */
import { useState } from "react";
import { EXIT_REASONS } from "@/features/mind/cbti/copy/options";
import { alert } from "@/platform/alert";
import { Button, showToast } from "@/ui";
import { ChoiceChips } from "../form/formControls";
import { cbtiFormStyles } from "../form/formStyles";
import { Deed, Pair, Quiet, Section } from "./pieces";
import type { PlanActions } from "./usePlanActions";

interface Props {
  actions: PlanActions;
  onClose: () => void;
}

export function Exit({ actions: { run, running }, onClose }: Props) {
  const [isAsking, setAsking] = useState(false);
  const [reason, setReason] = useState<string | null>(null);
  async function exit() {
    // A failed `run` answers false, so the question stays open with the reason still chosen, ready
    // for another try.
    if (!reason || !(await run({ action: "exit", reason }))) return;
    onClose();
    showToast("已退出计划");
  }
  const words = { title: "退出计划", hint: "退出后所有被静默的功能都会恢复。" };
  if (!isAsking) {
    return (
      <Deed {...words}>
        <Button label="退出计划" variant="danger" size="sm" onPress={() => setAsking(true)} />
      </Deed>
    );
  }
  // "再想想" hides the question without clearing `reason`: it is still chosen when the user asks
  // again.
  return (
    <Section {...words}>
      <ChoiceChips options={EXIT_REASONS} value={reason} onChange={setReason} />
      <Pair>
        <Quiet label="再想想" onPress={() => setAsking(false)} style={cbtiFormStyles.grow} />
        <Button
          label="确认退出"
          variant="danger"
          size="sm"
          disabled={!reason}
          loading={running === "exit"}
          onPress={() => void exit()}
          style={cbtiFormStyles.grow}
        />
      </Pair>
    </Section>
  );
}

export function Consent({ actions: { withdraw, running }, onClose, hasPlan }: Props & { hasPlan: boolean }) {
  async function end() {
    if (!(await withdraw())) return;
    onClose();
    showToast("已撤回同意");
  }
  // The dialog doesn't wait for `end`; `running` shows on the button below that the withdrawal is
  // under way.
  const ask = () =>
    alert("撤回健康数据同意", `撤回后${hasPlan ? "计划会结束，" : ""}已记录的数据按隐私政策处理。`, [
      { text: "再想想", style: "cancel" },
      { text: "撤回", style: "destructive", onPress: () => void end() },
    ]);
  return (
    <Deed title="健康数据同意" hint={hasPlan ? "撤回即结束计划。" : "计划已经结束，同意还没有撤回。"}>
      <Quiet label="撤回同意" loading={running === "withdraw"} onPress={ask} />
    </Deed>
  );
}
