/** People ask as one asks a friend: "替我去见外婆". Velmo names only what it is about. */
const ASKED = /^(?:请|麻烦你?)?(?:替[你我]|帮我|让我|带我|陪我|代我|我?想)(?:也|再)?/;
const GONE = /^(?:再|也|想)?(?:去到|回到|[飞走跑游爬]到|去(?![年世])|到(?!处)|回(?![忆声复答]))(?:一[次趟下])?/;
const SEEN = /^(?:看一?看|看望|看见|看到|看(?!不见|得见|似|来)|找一?找|找到|找回)(?:一下)?/;
const MET = /^(?:见一?见|见到|见|陪陪|陪|探望)(?!过|面|证)/;
/** What is to be done at the place: "院子里坐一会儿", "海边走走". */
const STAYED =
  /(?:(?<=[里上边旁下前家原院馆店校])(?:把.*|[坐走待呆躺站住玩逛歇睡看听吹晒数等寄送拿取买种放捡骑][^的]*)|([坐走逛玩])\1|散散?步)$/;
/** A dream that is to be finished would be told all over again. */
const COMPLETION = /^替我把这个梦续完/;
/** A place ends like one, and so does a time to go back to. */
const PLACE = new RegExp(
  "(?:[里边旁前下处家海湖河江溪山岛屿洲湾滩岸林原漠田野路街巷桥园院屋堡底端馆店厅场站楼室城镇村庙塔宫国校谷]|[^早晚马]上" +
    "|[房屋院]子|[厨书卧]房|房间|地方|[远后]方|[故家]乡|世界|太空|宇宙|天[空堂]|星[空球]|[水金火木土]星|胡同|月[亮球]|码头|成都|[大中小]学" +
    "|(?:^|的)(?:[春夏秋冬]天|早晨|清晨|午后|黄昏)|小时候|童年|从前|过去|的人)$",
);
/** "打扫房间" begins with what is done, "打工的店" and "画室" don't. */
const DEED =
  /^(?:沿着|趁你|赖床|希望|拯救|环游|征服|.在|[上下](?!海)|加班|面试|[把打扫买卖开建盖造住搬租当做变成爬登逛游坐考走跑穿逃离送带接放忘守保找学骑滑旅吃喝唱跳画写拿赶见演工睡约冒钓潜露蹦参结散相不别祝愿](?![室廊乐园校院堂处都封墅]|.的))/;
/** What one goes to may have any name, as long as it is short: "去冰岛". */
const NAME = /^[^一]{1,5}$/;
/** Whom one meets, without what the two do. */
const PERSON = /^(?:外?[公婆]|([爷奶爸妈姥哥姐弟妹叔伯舅姨姑])\1|[他她它])/;
const FAR = "远方";

/** A wish that went on carries its choices; what it was about stands before them. */
export const firstWish = (wish: string): string => wish.replace(/（续：[\s\S]*$/, "").trim();

/** The wish without the words that ask for it. */
export function wishedFor(wish: string): string {
  const first = firstWish(wish);
  return COMPLETION.test(first) ? FAR : first.replace(ASKED, "").replace(GONE, "").trim() || FAR;
}

/** Where the wish leads, so that Velmo can wait there; most wishes are deeds, and lead nowhere. */
export function placeOfWish(wish: string): string {
  const rest = firstWish(wish).replace(ASKED, "");
  const seen = rest.replace(GONE, "").replace(SEEN, "");
  const met = seen.replace(MET, "");
  if (met !== seen) return met ? `${PERSON.exec(met)?.[0] ?? met}那儿` : FAR;
  const place = seen.replace(STAYED, "");
  const isPlace = !DEED.test(place) && (PLACE.test(place) || (seen !== rest && NAME.test(place)));
  return isPlace ? place : FAR;
}
