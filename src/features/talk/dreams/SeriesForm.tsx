/*
 * Shows the diary and lets the user ask for its dreams to be strung together; there is nothing to
 * fill in, so it submits no answers.
 */
import { ToolFrame } from "@/features/talk/creativeTools/forms/ToolFrame";
import type { ToolFormProps } from "@/features/talk/creativeTools/toolTypes";
import { Button } from "@/ui";
import { DreamList } from "./DreamList";

export const Form = ({ tool, onSubmit }: ToolFormProps) => (
  <ToolFrame tool={tool} desc={tool.desc}>
    <DreamList empty="还没有梦境记录，先用梦境记录仪记一个梦吧" />
    <Button label="AI 帮我串起来" onPress={() => onSubmit({})} fullWidth />
  </ToolFrame>
);
