import { endingTool } from "../ending";
import { goesOnFromPractice } from "./practiceWords";

export const endPracticeTool = endingTool({
  id: "practice.end",
  page: "meditation",
  verbs: "做|练|弄",
  matter: "(?<=[做练])呼吸|呼吸练习|冥想|放松|练习|身体扫描|正念",
  said: "好，不做了。歇着就行。",
  // Read when somebody goes on, and not at the start.
  goesOn: (message, last) => goesOnFromPractice(message, last),
});
