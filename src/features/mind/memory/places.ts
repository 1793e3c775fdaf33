const NUMBER = "(?:\\d[\\d.]*|[一二两三四五六七八九十百千万半]+)";
const HOUR = "(?<![周期拜])(?:\\d{1,2}|[一二两三四五六七八九十]{1,3})";
const WEEKDAY = "(?:周|星期|礼拜)[一二三四五六日天末]";
const PLATE = "[京津冀晋蒙辽吉黑沪苏浙皖闽赣鲁豫鄂湘粤桂琼渝川贵云藏陕甘青宁新](?=[a-zA-Z])";
/** What can take the place of its like, as it stands in the change and in the memory: times, days, numbers of one thing, and figures. */
export const PLACES = [
  [`${HOUR}(?:[:：]\\d\\d|点(?:半|[一三]刻|[一二三四五六七八九十\\d]{1,3}分?)?)`],
  [`下+个?${WEEKDAY}`, `(?:下+个?)?${WEEKDAY}`],
  [WEEKDAY],
  [`(?:正|腊|${NUMBER})月(?:初|廿)?${NUMBER}[号日]?`],
  ["大?[今明后]天"],
  ["清晨|早[上晨]|[上中下]午|傍晚|晚上|半夜|夜里|睡前"],
  ["饭[前后]|空腹"],
  ["[左右]边?"],
  ["[姓叫](?![我你他她])[^\\s，,。的了]{1,4}(?=了?(?:[\\s，,。]|$))"],
  ..."月号楼层岁片粒颗次块元斤级栋个只双张件瓶盒袋箱桌排章课页码度年天米".split("").map((unit) => [NUMBER + unit]),
  [`${NUMBER}(?:个?小时|个?钟头)`],
  [`${NUMBER}分钟?`],
  // A number plate, a floor, a password.
  [`(?:${PLATE})?(?:[a-zA-Z]+\\d|\\d+[a-zA-Z])[a-zA-Z\\d]*`],
  ["(?<![a-zA-Z\\d])\\d(?:[\\d\\s./-]*\\d)?(?![a-zA-Z])"],
  // "Minus three", "fifteen thousand".
  [
    "负[一二两三四五六七八九十]|(?<![周期拜一二两三四五六七八九十百千万半点])[一二两三四五六七八九][一二两三四五六七八九十百千万半]+(?![点月])",
  ],
].map(([said = "", kept = said]) => ({ said, kept }));
