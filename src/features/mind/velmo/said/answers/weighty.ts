import { openTable, runsOf } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { WEIGHTY_QUESTIONS } from "../learnt/weightyWeights";

const LONGEST_PIECE = 3;

export const piecesOfQuestion = (message: string): string[] => runsOf(plainText(message).toLowerCase(), LONGEST_PIECE);

const weigh = openTable(WEIGHTY_QUESTIONS);
/** By the table's own sum: nine of ten grave questions weigh so much, and one of fourteen light ones. */
const LEAST = -55;
const LATELY = 2;

/**
 * Words that are hardly ever light, whatever else he says: where the table errs, a "行" or "好" would bless a wrong or push him. Nobody
 * dies who dies of laughter, and who "beats" the price down hurts nobody.
 */
const GRAVE = new RegExp(
  [
    "药|头孢|疫苗|急诊|手术|开刀|怀孕|打胎|病危|酒驾|醉|喝多|代驾|戒毒|不睡|熬夜|通宵",
    "离婚|分手|复合|原谅|出轨|小三|辞职|离职|裸辞|跳槽|退学|休学|遗[嘱产]|继承|官司|借钱|贷款|欠债|股票|投资|[买卖]房|签合同|报警",
    "爱不爱|还?爱我|在乎我|不要我|嫌弃我|(?<![累笑气烦热冷饿困吓急忙堵吵丑乐])死|活着|不孝|累赘|拖累",
    "[打骂揍](?:了?我|了?孩子|了?娃|人)|(?:骗|瞒|管|欺负)着?我|偷看|这[么样]对我|对我(?:好不好|这[么样])|值不值得|配不配[当做]|丢下|丢家里",
  ].join("|"),
);

/**
 * What no friend decides in two words from afar: body and medicine, drink, driving, money, work, marriage, whether somebody loves him,
 * what is cruel or forbidden. Who spoke of it a moment ago may still mean it: "头孢吃了", "能喝不".
 */
export const isWeighty = (told: readonly string[]): boolean =>
  GRAVE.test(plainText(told.at(-1) ?? "")) ||
  [told.slice(-1), told.slice(-LATELY)].some((said) => (weigh(piecesOfQuestion(said.join("，")))[0] ?? 0) >= LEAST);
