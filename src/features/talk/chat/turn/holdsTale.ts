import { plainText } from "@/core/plainText";
import { asksToKeep } from "@/features/talk/agent/memory/hearKeeping";
import { resolveAgentTool } from "@/features/talk/agent/registry";
import { findRequest } from "./heardRequests";
import { asksToKeepElsewhere } from "./memoryCommands";

const TELLS_DREAM =
  /梦(?:[到见着]|里|中)|[记梦][^，,。]{0,8}[：:]\s*(?!\d)\S|[做作发]了一?[个场][^，,。\s]{0,6}梦[，,\s]+(?!算了|[帮给替记存])/;

/** "Note that down, oh, never mind". */
const NOT_TO_KEEP =
  /(?:[记存写](?:一?下|住|上|着)来?)[吧啊呀]*[\s，,。.！!；;…]+(?:唉|哎|嗯|还是)*算了|算了[\s，,]*(?:不用|别|不|甭)(?:要|用|再)*(?:[记存写]|了[。\s]*$)/;

/** Whether a message holds what is to be kept or read as it was told: "off with it" and "never mind" are then part of the tale. */
export function holdsTale(text: string): boolean {
  const plain = plainText(text);
  const label = findRequest(text)?.label;
  if (NOT_TO_KEEP.test(plain)) return false;
  if (label === "remember" || asksToKeep(text)) return true;
  if (!TELLS_DREAM.test(plain)) return false;
  const isDream = label === "dream_keep" || label === "dream_read" || asksToKeepElsewhere(text) === "dream_keep";
  return isDream || resolveAgentTool(text, { requireExplicitIntent: true })?.tool.request.mayBeLong === true;
}
