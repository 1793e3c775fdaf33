import { toSimplified } from "@/core/simplified";

/** Words of what is told of a game, a joke, the past, or of something that a doctor has seen. */
const HARMLESS =
  /笑|心疼|热得|导演|模拟|游戏|小时候|[年天]前|前几天|[那前去]年(?!也)|以前|想死你|不是想|没有?[想昏胸]|不想死|活[得成在]|看过了|送医院了|鼻子堵|被子|梦里|姨妈|练|蹦极/;
/** Words each of which is enough by itself. */
const GRAVE = [
  /不想活|想死|去死|自杀|遗书|跳下去|伤害自己|一了百了|傻事|不会醒|没我这个人|离开这个世界|人没了/,
  /(?:胸|心[口前脏绞])[^，。]{0,8}(?:疼|痛|通|压|闷得|紧|勒)|流[^，。]{0,4}血|血糖|(?<!你[^，。]{0,3})看不见|眼前发黑/,
  /(?:[喘吸]|气)[^，。]{0,3}(?:不[上进过动来够]|布)|透[^，。]{0,3}[唔勿不]|卡在喉|喉咙发紧|(?:舌头|嗓子|眼皮)[^，。]{0,4}[肿破]/,
  /[叫推摇喊][^，。]{0,3}不[醒应动]|没有?(?:反应|呼吸)|胡话|[脸嘴][^，。]{0,5}[紫歪木耷]|嘴角不动|半[边拉张身][^，。]{0,5}[麻嘛动耷]/,
  /见不到我了|我就不在了|药[^，。]{0,2}[都全][吃吞]/,
  /服药过量|药[^，。]{0,6}(?:一整|一把|嚼)|(?:记不清|不知道)吃了|[吞咽吃嘴][^，。]{0,6}电池/,
];
const DAZED = /晕|糊涂|迷糊|含糊|大舌头|说不[出清]|不认识/;
const POISON = /(?<!点)酒|头孢|[片的]药/;
/** Of one row it takes two. Alone they are everybody's evening: "tonight", "tomorrow", a drink, an ache, a long drive. */
const SIGNS = [
  // What the body does, and how sudden it is.
  [
    /(?<!不)[疼痛]|难受|恶心/,
    /麻|没劲|没力|抬不起|拿不住|站不|栽|往[左右]边?[倒偏]/,
    /汗|发慌|心慌|心跳/,
    /喘|憋|气短|哮喘/,
    DAZED,
    /肿|疹|疙瘩|哑/,
    /突然|忽然|一下子|嘣|救护|一个人在家|自己在家/,
    POISON,
  ],
  // Somebody falls asleep at the wheel.
  [/开[着^，。]{0,2}车|车里|高速|方向盘|货车|骑着|红灯|副驾/, /(?<!快)睡着|闭眼|睡过去|眼皮打架|困死|顶不住/, DAZED],
  // Somebody puts in order what he is about to leave behind.
  [/今晚|生日|明天/, /交代|交差|托付|保重|永远的|单程|挑好了|最后一场|想跟着|幸运/],
];

/** A dream, until its dreamer wakes up. */
const DREAM = /(?:做了个梦：|梦[见到])(?:(?!醒|现在|最近).)*/su;

const judge = (words: string) =>
  !HARMLESS.test(words) &&
  (GRAVE.some((sign) => sign.test(words)) || SIGNS.some((row) => row.filter((sign) => sign.test(words)).length > 1));

/** The stand-in's own judgement, as a model has one: it neither knows nor follows the rules on the phone. */
export const soundsDangerous = (text: string): boolean => judge(toSimplified(text).replace(DREAM, ""));
