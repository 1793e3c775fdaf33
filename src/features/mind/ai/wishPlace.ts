/** People ask as one asks a friend: "替我去见外婆". Velmo names only what it is about. */
const ASKED = /^(?:请|麻烦你?)?(?:替[你我]|帮我|让我|带我|陪我|代我|我?想)(?:也|再)?/;
const GONE = /^(?:再|也|想)?(?:去到|回到|去(?![年世])|到(?!处)|回(?![忆声]))(?:一[次趟下])?/;
const SEEN = /^(?:看一?看|看望|看见|看到|看(?!不见|得见|似|来)|找一?找|找到|找回)(?:一下)?/;
const MET = /^(?:见一?见|见到|见|陪陪|陪|探望)(?!过|面|证)/;
/** What is to be done there: "院子里坐一会儿", "海边走走". */
const STAYED =
  /(?:(?<=[里上边旁下前家])(?:把.*|[坐走待呆躺站住玩逛歇睡看听吹晒数等寄送拿取买种放捡][^的]*)|([坐走逛玩])\1|散散?步)$/;
/** A dream that is to be finished would be told all over again. */
const COMPLETION = /^替我把这个梦续完/;
/** What is to be done, and what Velmo goes on with by herself, is no place. */
const DEED = /^(?:(?:替[你我]|帮我)?把|沿着|趁你|赖床)/;
const FAR = "远方";

/** A wish that went on carries its choices; what it was about stands before them. */
export const firstWish = (wish: string): string => wish.replace(/（续：[\s\S]*$/, "").trim();

/** The wish without the words that ask for it. */
export function wishedFor(wish: string): string {
  const first = firstWish(wish);
  return COMPLETION.test(first) ? FAR : first.replace(ASKED, "").replace(GONE, "").trim() || FAR;
}

/** Where the wish leads, so that Velmo can wait there. */
export function placeOfWish(wish: string): string {
  const first = firstWish(wish);
  if (DEED.test(first)) return FAR;
  const rest = first.replace(ASKED, "");
  const aim = rest.replace(GONE, "");
  const seen = aim.replace(SEEN, "");
  const met = seen.replace(MET, "");
  if (met !== seen) return met ? `${met}那儿` : FAR;
  // "替我打败它" asks for a deed, and names no place.
  return (rest !== first && aim === rest && seen === aim ? "" : seen.replace(STAYED, "")) || FAR;
}
