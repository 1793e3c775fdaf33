import { Button } from "@/ui";
import { LyingClock } from "../LyingClock";
import type { ToolFormProps } from "../toolTypes";
import { ToolFrame } from "./ToolFrame";

// TODO(dreams): the newest dream, which is the one to be given away
export const DreamSwapForm = ({ tool, onSubmit }: ToolFormProps) => (
  <ToolFrame tool={tool} desc={tool.desc}>
    <Button label="交换梦境" onPress={() => onSubmit("")} fullWidth />
  </ToolFrame>
);

// TODO(dreams): the hint at the episode that Velmo adds after some minutes
export const ReverseAlarmForm = ({ tool, onSubmit }: ToolFormProps) => (
  <ToolFrame tool={tool} desc={tool.desc}>
    <LyingClock seconds={0} />
    <Button label="开始赖床" onPress={() => onSubmit("start")} fullWidth />
  </ToolFrame>
);
