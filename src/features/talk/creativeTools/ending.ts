import type { AgentTool, GoesOn } from "@/features/talk/agent/agentTypes";
import { whole } from "@/features/talk/agent/requests/phrases";
import { closePage, type PageName } from "@/ui/pages";

interface Ending {
  id: string;
  /** The page that plays. */
  page: PageName;
  /** What somebody has had enough of, and the words for doing it: "讲" or "听" a "故事". */
  verbs: string;
  matter: string;
  said: string;
  /** "Go on", said after the end. */
  goesOn: GoesOn;
}

const ENOUGH = "(?:先|就|我|今晚|这会儿)*(?:别|甭|不要?|不想|停下?|停止|结束|关掉?)(?:再|想|给我|要)*";

/** "No more stories": ends what still plays, and says that it has ended. Whatever else the message asks for goes first. */
export const endingTool = ({ id, page, verbs, matter, said, goesOn }: Ending): AgentTool => {
  const plainly = whole(
    `${ENOUGH}(?:${verbs})?(?:这个|那个)?(?:${matter})了?`,
    `(?:这个|那个)?(?:${matter})(?:我|就|先|今[天晚])*(?:${verbs})?到(?:这[里儿]?|此)(?:为止|就[好行]|了)*`,
    `(?:这个|那个)?(?:${matter})(?:我|就|先)*(?:别|不要?|不想)(?:再)?(?:${verbs})了?`,
    `把(?:这个|那个)?(?:${matter})(?:关|停)(?:掉|了)*`,
  );
  return {
    id,
    before: "sound.play",
    request: { finds: (text) => new RegExp(matter).test(text), plainly, inPassing: /^/ },
    wording: "exact",
    keepsChips: true,
    goesOn,
    async run() {
      closePage(page);
      return { summary: said, payload: { kind: "action", action: "ended" } };
    },
  };
};
