import { asWritten, toSimplified } from "@/core/simplified";
import { isMixOn } from "@/features/sound/sound";
import type { GoesOn } from "../agentTypes";
import { readNumber } from "../requests/numbers";
import { hearSound } from "../sound/hearSound";

const AWAY = "(?:[删忘去抹](?:掉|了|除|记)*|不要了?|不用记?了?)";
const SOFT = "[吧啊呀哦它\\s，,。！!]*";
const FIRST = "(?:还是|算了|那就?|行了|[\\s，,])*";

/** "Forget it", "delete that one". */
const FORGET_IT = new RegExp(
  `^${FIRST}(?:把)?(?:刚才?|[这那]|存|记|的|一?[个条]|件?事|\\s)*(?!忘了[\\s。]*$)(?:[删忘](?:掉|了|记)+|别记|[不甭](?:要|用)?记)了?${SOFT}$`,
);
const NTH = new RegExp(`^${FIRST}(?:把)?第([一二三四五六七八九十\\d]+)[条个件]?(?:的|给我)*${AWAY}${SOFT}$`);
/** "Take away that one about my poor head". */
const NAMED = new RegExp(`^(?:把)?刚才?(?:那|这)?[条个](.{2,12}?)的?(?:[删去抹忘](?:掉|了)+)${SOFT}$`);
const CHANGE =
  /^(?:(?:不对|错了|改了|改一下|改改|[记说]错了|删了)[\s，,。]*)?(?:改[成为到]|(?<=错了[\s，,。]*)(?:应该|其实)?是|重新?记)[\s，,：:]*(.+?)[\s。！!]*$/;
const MEANT =
  /^(?:不对|不是|错了)?[\s，,。]*我?(?:是|刚才?)*[让叫]你记(?:住|的是|一下)?[\s，,：:]*(?!什么|啥|了|哪|的|.*[吗呢?？]\s*$)(.{3,})$/;
const MORE = /^再(?:记(?:上)?(?:一?[个条件]|一下)?|[加添](?:上)?一?[条件])[\s，,：:]+(.{2,}?)[\s。！!]*$/;
/** "And …", with a pause behind it: only what is still to be done is to be kept, as people go on telling in the same way. */
const ONE_MORE_ERRAND =
  /^(?:还有(?:一?[个条件])?|再[加添]上?)[\s，,：:]+(?!.*(?:又|没|不|烦|累|怕|睡|难|什么|多少|[吗呢了?？][\s。！!]*$))((?:[明后]天|明[儿早晚]|下?周[一二三四五六日天末]|下周|\d+号|[要得]|记得).{2,}?|(?:去(?!年|世)|[买带交取拿寄还约订喂])(?![我你您]|.{0,3}的).+?)[\s。！!]*$/;
/** How long something lasts. */
const LASTS = /分钟|小时|钟头/;

/** "You noted that wrong", said a little later, is still about what was kept. */
const NAMES_KEEPING = /[记存]/;

/** How Velmo writes down for itself what it has just kept. */
export const askedToKeep = (text: string): string => `记住：${text}`;
const KEPT = /^记住：([\s\S]+)$/;
/** The one thing that she has just told of. */
const QUOTED = /^[^「]*记[着下][^「]*「([^」]+)」。$/;

/** Follows what was just kept, or the list of all that is: "forget it", "the second one, away", "make that ten". */
export const memoryGoesOn: GoesOn = (message, { asked, payload, said = "", isLatest }) => {
  const text = toSimplified(message.trim());
  const [, place] = NTH.exec(text) ?? [];
  if (place && payload?.kind === "table") {
    const row = payload.rows[readNumber(place) - 1]?.[1];
    return row ? `忘掉「${row.replace(/…$/, "")}」` : null;
  }
  const [, named] = NAMED.exec(text) ?? [];
  if (named) return `忘掉「${named}」`;
  const [, meant] = MEANT.exec(text) ?? [];
  if (meant) return askedToKeep(asWritten(message, meant));
  const [, kept] = KEPT.exec(asked) ?? QUOTED.exec(said) ?? [];
  if (!kept || !(isLatest || NAMES_KEEPING.test(text))) return null;
  if (FORGET_IT.test(text)) return `忘掉「${kept}」`;
  // "Make it forty minutes", while a sound plays, is about the sound.
  if (isMixOn() && !LASTS.test(kept) && hearSound(text) !== null) return null;
  const [, change] = CHANGE.exec(text) ?? [];
  if (change) return `把「${kept}」改成${asWritten(message, change)}`;
  const [, more] = MORE.exec(text) ?? ONE_MORE_ERRAND.exec(text) ?? [];
  return more ? askedToKeep(asWritten(message, more)) : null;
};
