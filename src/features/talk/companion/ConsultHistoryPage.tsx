import { ConsultHistoryScreen } from "@/features/talk/consult/ui/ConsultHistoryScreen";
import { emitCompanionIntent } from "@/features/talk/intents";
import type { PageProps } from "@/ui";
import { chooseStyle } from "./chat/chooseStyle";

/** Begins with words in the user's name, so that the next sentence is the complaint. */
async function startConsult(): Promise<void> {
  await chooseStyle("consult");
  emitCompanionIntent({ initialMessage: "开始新的专业咨询" });
}

export default function ConsultHistoryPage(page: PageProps<"consultHistory">) {
  return <ConsultHistoryScreen {...page} onStartConsult={() => void startConsult()} />;
}
