const VERY =
  "(?:太|很|好|真|[这那]么|恁|忒|老|咁|介|贼|过于|偏|(?<![盖压不])过(?=[大响高小轻低])|特别|还是|越来越|有[点些]儿?)";
/** What is loud out there is to be covered. */
const OUTSIDE = "(?:外[面头]|隔壁|楼[上下]|马路|工地)[^，。\\s说嫌骂讲怕]{0,5}(?:吵|响|闹|大声)";
/** "Too loud": may ask for less, or tell why something else is asked for. */
const TOO_LOUD = new RegExp(
  [
    `${VERY}[大响高吵嘈闹炸冲](?:动静|声|音|耳朵?)?`,
    "[大响吵]得[跟像]|[嫌说怕]吵|叫醒|吵(?:死|得|到|醒|着|人|耳)|嘈|刺耳|震",
  ].join("|"),
  "g",
);
const IS_LOUD_OUTSIDE = new RegExp(OUTSIDE, "g");
const TOO_SOFT = new RegExp(
  `(?:${VERY}|咋这?么?)[小轻低细远弱](?:声|音)?|(?<!到\\S{0,4})听不太?(?:[见到清大着出来]|真切)|[盖压挡]不[住过]|盖[住过]了|(?<!得[跟像])蚊子|若有若无(?=的?[\\s，]*跟)|没有一样|没吃饭|[跟像]没[开放]|够谁听|${OUTSIDE}|费劲|吃力|听[唔勿]|(?<!我)没声|不够[大响]|音量不够`,
  "g",
);
const SOFTER =
  /[小轻低细弱柔和][声些点一眼滴]|小{2,}|轻轻|小动静|到\S{0,4}听不|[收远]一?点|静(?:些|啲|一?点)|[调关收降放拧弄搞整校扭拨旋开][小低细轻](?![溪河沟雨鸟瀑虫])|[调降]低|再[小轻低细柔]|最[小轻低]|[往向朝][下小低回]|下调|下去一?[点些]|降|减|[小低轻][一两二三][格档级]|碎一?点|[到成为至](?:[1-5]\d%|百分之(?:[一二三四五]?十|[1-5]\d(?!\d)))|变[小轻低]|lower|soft|quiet|down|[压收]一[压收]|压[低到]|[调拧降]下来|收着点|若有若无|[到成为至][一两二三]成|一半|[减砍]半|轻手|悄悄|弱化|蔫吧|[收拉]一[档格截]|得[跟像]蚊子|音量\s*-|[小轻低细]\S?[声点]/;
const LOUDER =
  /响亮|[大响高](?:声|些|点|一[点些丢格]|[两二三]格)|[调开放拧搞弄整][大响高](?!海|自然)|再(?:[大高]|(?<![别莫要]再)响(?![半\d一二两三四五六七八九十了]))|最大|拉满|上调|大[一两二三][格档级]|loud|turn.*up|[往向朝][上大高]|(?:音量|声音?)\S?(?:上|出来)一?[点些]|给点声|给力|使劲|再清楚|加点劲|放开[一了]?[点整]?|[到成为至](?:[七八九]成|(?:[6-9]\d|100)%|百分之(?:[六七八九]十|一?百|[6-9]\d|100))|加[一两二三几]格|音量加|[加增][大高响]|加[大点一些]*音量|[拉提升]高|(?:推|升|提|顶)(?:上[去来]|满|一点|一格)|音量\s*\+/;
/** "Not so loud": asks for less, where "too loud" may only tell why. */
const NOT_SO_LOUD = new RegExp(
  `(?:别|莫|覅|甭|[不唔勿](?:要|用|使|好))(?:再|搞|整|放|开)*(?:${VERY}[大响高]声?|大声)`,
  "g",
);
/** "Louder" only when nothing in a text says softer: people say this beside somebody who sleeps. */
export function readLoudness(text: string, hasOtherWishes = false): "softer" | "louder" | null {
  const asked = text.replace(NOT_SO_LOUD, "，");
  const rest = asked.replace(TOO_LOUD, "，").replace(TOO_SOFT, "，");
  const [isSofter, isLouder] = [asked !== text || SOFTER.test(rest), LOUDER.test(rest)];
  if (isSofter !== isLouder) return isSofter ? "softer" : "louder";
  const [isTooLoud, isTooSoft] = [
    asked.replace(IS_LOUD_OUTSIDE, "，").search(TOO_LOUD) >= 0,
    asked.search(TOO_SOFT) >= 0,
  ];
  if (isSofter || isTooLoud === isTooSoft || hasOtherWishes) return null;
  return isTooLoud ? "softer" : "louder";
}
