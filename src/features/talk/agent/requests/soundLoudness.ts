const VERY = "(?:太|好|真|[这那]么|恁|忒|老|咁|介|贼|过于|特别|有[点些]儿?)";
/** "Too loud": may ask for less, or tell why something else is asked for. */
const TOO_LOUD = new RegExp(
  [`${VERY}[大响高吵嘈闹炸冲](?:动静|声|音|耳朵?)?`, "[嫌说怕]吵|吵(?:死|得|到|醒|着|人|耳)|嘈|刺耳|震"].join("|"),
  "g",
);
const TOO_SOFT = new RegExp(
  `(?:${VERY}|咋这?么?)[小轻低细](?:声|音)?|(?<!到\\S{0,4})听不太?(?:[见到清大着出]|真切)|[盖压挡]不[住过]|盖[住过]了|蚊子|没有一样|费劲|吃力|听[唔勿]|没声`,
  "g",
);
const SOFTER =
  /[小轻低细弱柔和][声些点一]|小{2,}|轻轻|小动静|到\S{0,4}听不|[收远]一?点|静(?:些|啲|一?点)|[调关收降放拧弄搞整校扭拨旋开][小低细轻](?![溪河沟雨鸟瀑虫])|[调降]低|再[小轻低细柔]|最[小轻低]|[往向][下小低]|下调|降|减|[小低轻][一两二三][格档级]|碎一?点|到[1-4]0%|lower|soft|quiet|down|[压收]一[压收]|压低|收着点|若有若无|到[一两二三]成|一半|音量\s*-|[小轻低细]\S?[声点]/;
const LOUDER =
  /响亮|[大响高](?:声|些|点|一[点些丢格]|[两二三]格)|[调开放拧搞弄整][大响高]|再[大高]|最大|拉满|上调|大[一两二三][格档级]|loud|turn.*up|[往向][上大高]|加[一两二三几]格|[加增][大高]|加[大点一些]*音量|[拉提升]高|(?:推|升|提)(?:上去|一点|一格)|音量\s*\+/;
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
  const [isTooLoud, isTooSoft] = [asked.search(TOO_LOUD) >= 0, asked.search(TOO_SOFT) >= 0];
  if (isSofter || isTooLoud === isTooSoft || hasOtherWishes) return null;
  return isTooLoud ? "softer" : "louder";
}
