import { clausesOf } from "@/core/plainText";
import { asksSomething, wantsYes } from "../content/whatIsMeant";
import { STILL_IS } from "./choice";

/** "蓝的还是白的", not "还是得洗半天". */
const CHOICE = /(?<![不都也就那又可])还是(?![得要会没不挺很有老新做]|一样|那[么样个]|算了|自己|[^，,。]*了(?!还是))/;
/** "你说我去不", "侬讲摘伐摘", "帮我想一句". */
const WANTS_WORD =
  /^(?:那|所以|哎|诶|欸)?(?:你|侬|您)(?:倒是)?(?:说(?!的|得|了|过|啥|什么|话|这|$)|讲讲|觉得|觉着|看(?!看|到|见|我|他|她|不|得|着|这|那))|(?:帮|给|替)我(?:想|选|挑|取|起|出|编|拿)[^，,。]{0,3}(?:[个句一下]|主意)|侬讲/;
/** "好吃不", "行伐", "中不中", "得行不". */
const ENDS_ASKING = /(?<![了好要什])(?:不|伐|否|咩|冇|没(?!有))[呀啊哦]?$|伐\S/;

/** Whether he wants an answer of hers to this, however he asks. */
export const asksHer = (words: string): boolean =>
  asksSomething(words) ||
  wantsYes(words) ||
  clausesOf(words).some(
    (clause) => (CHOICE.test(clause) && !STILL_IS.test(clause)) || WANTS_WORD.test(clause) || ENDS_ASKING.test(clause),
  );
