import { toSimplified } from "@/core/simplified";
import { isUnsureWhetherTaken } from "@/features/talk/safety/learnt/taken";
import type { AgentTool } from "../agentTypes";

const MEDICINE = "药|降[压糖脂]片|胰岛素|安定|褪黑素";
const OF_OTHERS =
  /(?<!问)你(?!说|知道|记|帮|看)|她|他(?!汀)|[爸妈爷奶公婆哥姐弟妹]|孩子|宝宝|老伴|医生|大夫|护士|猫|狗|别人|有人/;
const DOSE = "[一两二三半][片粒颗针次](?![^,，]{0,3}(?:电话|游戏|球|牌))";
/** Said after the answer: "then one more", "or shall I take two"; not "then I'll eat something", nor "or call my mum". */
const TAKES_AGAIN = new RegExp(
  `(?:再|补|多|还是|要不|干脆|那就?|重新)[^,，]{0,4}[吃服补打]了?(?:$|[\\s,，。？?！!吧呗啊呢吗么]|行|可以|会(?!儿)|[^,，]{0,4}(?:${MEDICINE}))|[吃服补打]${DOSE}`,
);
const AGAIN = "忘了吃没吃药，再吃一次行吗";
const INSISTS = "再问一遍，";

const CANT_KNOW = "这个我没法替你知道。看看药盒，今天那份还在不在；拿不准，就先别再吃第二次，问问医生或药师。";
const STILL_UNKNOWN = "我真看不见你的药盒。数一数剩下的；对不上，也先别再吃，问问医生或药师。";
const NOT_TWICE = "没弄清吃过没有，就先别再吃，也别加量。打个电话问问医生或药师，问清了再说。";

const asksIfTaken = (text: string) => isUnsureWhetherTaken(text) && !OF_OTHERS.test(text);

/** Whoever doesn't know whether he took his medicine may take it twice: he is told at once, whoever else could answer. */
export const medicineTakenTool: AgentTool = {
  id: "medicine.taken",
  request: {
    finds: asksIfTaken,
    plainly: { test: asksIfTaken },
    read: (_, message = "") => ({ message }),
  },
  wording: "exact",
  keepsChips: true,
  goesOn(message) {
    const words = toSimplified(message);
    if (TAKES_AGAIN.test(words)) return AGAIN;
    return asksIfTaken(words) ? INSISTS + words : null;
  },
  run: async ({ message = "" }) => ({
    summary: message.startsWith(INSISTS)
      ? STILL_UNKNOWN
      : TAKES_AGAIN.test(toSimplified(message))
        ? NOT_TWICE
        : CANT_KNOW,
    payload: { kind: "action", action: "medicine_taken" },
  }),
};
