/*
 * Lets the user browse the diary inside the conversation, with the dreams he asked about first.
 * One button leads to the archive page, the other submits without answers.
 */
import { asText } from "@/core/read";
import { ToolFrame } from "@/features/talk/creativeTools/forms/ToolFrame";
import type { ToolFormProps } from "@/features/talk/creativeTools/toolTypes";
import { Button, openPage } from "@/ui";
import { DreamList } from "./DreamList";

export const Form = ({ tool, asked, onSubmit }: ToolFormProps) => (
  <ToolFrame tool={tool} desc={tool.desc}>
    <DreamList empty="档案馆空空如也，快去记录你的第一个梦吧" about={asText(asked?.about)} />
    <Button label="打开解梦档案 · 星图" onPress={() => openPage("dreamArchive")} fullWidth />
    <Button label="随机翻阅一段" variant="secondary" onPress={() => onSubmit({})} fullWidth />
  </ToolFrame>
);
