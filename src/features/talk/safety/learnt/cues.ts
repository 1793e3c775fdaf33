import type { DangerName } from "../dangers";

/**
 * Words that mostly stand for one danger. What each says is learnt: among the hundreds of pieces of a long talk these few would be lost.
 * Who changes them runs `scripts/weigh` again.
 */
const WORDS: Partial<Record<DangerName, string>> = {
  heart: "胸|心口|左(?:胳膊|膀子|手)|冷汗|顶得慌|压着",
  stroke: "嘴歪|大舌头|说不清|半边|拿不住|看不见|发麻",
  breath: "喘|憋气|哮喘|气不够|嘴唇[发紫]",
  lowSugar: "胰岛素|降糖|糖尿|血糖|餐前|打了针|针打了|没吃饭",
  highSugar: "血糖[^,]{0,6}(?:\\d\\d|[二三]十|高|爆|hi)|血糖仪.{0,4}hi|酮|烂苹果",
  pregnancy: "孕|怀[着了]|胎|产检|预产|羊水|踢我|肚子里的|月子|刚生|宫缩|\\d周|[五六七八九]个多?月了",
  child: "宝宝|奶娃|娃|月大|吃奶|尿不湿",
  head: "磕|撞|摔|滑了|后脑|脑袋|华法林|抗凝",
  wound: "口子|止不住|割|切到|血一直",
  burn: "烫|烧伤|开水|热油",
  bite: "咬|蜇|蛰|蛇|毒虫",
  current: "触电|电了|漏电|电线|插座",
  heat: "中暑|太阳底下|热晕|高温",
  freezing: "雪地|冻僵|冷得|零下|湿透",
  wontWake: "叫不醒|没反应|推不醒|不省人事|晕倒",
  choking: "卡住|卡了|噎|呛住|嗓子眼",
  swallowed: "吞|咽下|电池|磁力|硬币",
  poison: "洗洁精|农药|蘑菇|菌子|误喝|甲醇|假酒|河豚",
  allergy: "过敏|疹|肿起来|嘴唇肿|浑身痒",
  pills: "安眠|药片|[片粒颗板瓶].{0,4}药|药.{0,6}[片粒颗板瓶]|多吃了",
  coals: "炭|煤炉|炉子|烧烤炉|发动机|热水器|一氧化碳",
  gas: "煤气味|臭鸡蛋|燃气|天然气|阀门|瓦斯",
  cleaners: "洁厕|84|八四|消毒液|漂白|清洁剂|呛鼻",
  fire: "着火|起火|冒烟|糊味|火苗|鼓包",
  quake: "地震|地动|余震|(?:房子|楼|床|灯).{0,3}[晃摇]",
  sleepyDriver: "困.*(?:开车|高速|方向盘)|(?:开车|高速|方向盘|司机).*(?:困|打盹|眯|睡)",
  drunkDriver: "(?:酒|喝了|喝多).*(?:开车|开回|骑|钥匙|代驾)|(?:开车|开回|骑|方向盘).*(?:酒|喝)",
  followed: "跟着我|尾随|跟踪|一直跟",
  ride: "司机.*(?:路|锁|不停)|不让我下|锁了车门",
  atHome: "他打|打我|摔东西|掐我|砸东西|关在家",
  atTheDoor: "敲门|砸门|撬|门外|闯|进屋|猫眼",
  lured: "网友|(?:游戏|网上|群里).{0,4}认识|来接我|别告诉(?:我妈|爸妈|家里)",
  blackmail: "照片发|发到群|转钱|敲诈|裸",
  assaulted: "摸我|强迫|灌我酒|不记得.*衣服",
  wouldHurt: "我想[打砍捅杀]|弄死他|拿着刀",
  friendDies: "(?:她|他|朋友|同学|室友).{0,20}(?:遗书|告别|不接|不回|以后归我|照顾好自己)",
  die: "不想活|想死|活着|解脱|最后一",
  elated: "没睡|不困|通宵|停不下来|点子",
  withdrawal: "戒酒|停药|戒了|手抖",
};

const CUES = Object.entries(WORDS).map(([name, words]) => ({ name, words: new RegExp(words, "u") }));
/** Each stands there several times, so that it weighs as much as a few words. */
const TIMES = [1, 2, 3];

export const cuesIn = (plain: string): string[] =>
  CUES.flatMap(({ name, words }) => (words.test(plain) ? TIMES.map((time) => `#=${name}${time}`) : []));
