/** People ask as one asks a friend: "替我去见外婆". Velmo names only what it is about. */
const ASKED = /^(?:请|麻烦你?)?(?:替[你我]|帮我|让我|带我|陪我|代我|我?想)(?:也|再)?/;
const GONE = /^(?:再|也|想)?(?:去到|回到|[飞走跑游爬]到|去(?![年世])|到(?!处)|回(?![忆声]))(?:一[次趟下])?/;
const SEEN = /^(?:看一?看|看望|看见|看到|看(?!不见|得见|似|来)|找一?找|找到|找回)(?:一下)?/;
const MET = /^(?:见一?见|见到|见|陪陪|陪|探望)(?!过|面|证)/;
/** What is to be done there: "院子里坐一会儿", "海边走走". */
const STAYED =
  /(?:(?<=[里上边旁下前家])(?:把.*|[坐走待呆躺站住玩逛歇睡看听吹晒数等寄送拿取买种放捡][^的]*)|([坐走逛玩])\1|散散?步)$/;
/** A dream that is to be finished would be told all over again. */
const COMPLETION = /^替我把这个梦续完/;
/** What is to be done, and what Velmo goes on with by herself, is no place. */
const DEED = /^(?:(?:替[你我]|帮我)?把|沿着|趁你|赖床)/;
/** "打败那只怪兽", "和妈妈说对不起": somebody does something, and nowhere. */
const DONE = [
  "[打赢写做画唱吃喝买拿抢救抓赶骂揍送还抱带找修背学练骑][完好掉了过赢败倒走住到回一两那这我你他她它个]",
  "(?:打[怪架球游电]|吃[火饭大好]|喝[酒奶醉]|唱歌|跳舞|画画|写[信作]|飞翔|努力|.着)(?![^的]*[的店馆场楼室厅城街屋园])",
  "(?:战胜|完成|消灭|保护|告诉|变成|成为|当上|忘[记掉]|记住|克服|解决|原谅|道歉|道别|告别|拥抱|抱抱|休息|放松)(?!的)",
  "[和跟对向给为][^的]*[说聊吵玩讲唱写做打道努]",
];
/** "明天面试顺利", "不再怕黑": how something shall be. */
const HOPED = [
  "(?:希望|但愿|祝[你我他她大]|愿[你我他她大]|别(?![人墅处院的])|早[点日]|快[点些]|好好)",
  "[^的]*(?:不[再要用想怕迟哭疼痛]|好起来)(?![^的]*的)",
  ".*(?:顺利|成功|通过|及格|满分|健康|平安|快乐|开心|幸福|如意|发财|世界和平|睡着|好觉|考[上过好]|[^的]了)$",
];
const NO_PLACE = new RegExp(`^(?:${[...DONE, ...HOPED].join("|")})`);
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
  const place = seen.replace(STAYED, "");
  // "替我打败它" asks for a deed, and names no place.
  const isDeed = (rest !== first && aim === rest && seen === aim) || NO_PLACE.test(place);
  return isDeed ? FAR : place || FAR;
}
