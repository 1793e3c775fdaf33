import type { Feature } from "@/core/feature";
import { dreamCards } from "./cards/dreamCards";
import { dreamArchive, dreamSeries } from "./diaryTools";
import { dreamRecorder } from "./dreamRecorder";
import { dreamRecordTool } from "./dreamRecordTool";
import "./remark";

export const dreamTalk: Feature = {
  tools: [dreamRecordTool],
  creativeTools: [dreamRecorder, dreamSeries, dreamArchive],
  messageCards: dreamCards,
};
