// The parts of which the signs of danger are put together. Texts arrive simplified and in Unicode form KC.

export const CHEST = "胸口|胸[部腔膛骨前里]|前胸|心[口窝门]";
export const HEART_OR_CHEST = `${CHEST}|心脏`;
/** Not "不疼", "心疼", "痛快". */
export const HURTS = "(?<![不没心头]|不太|不怎么|不再)(?:疼|痛)(?![快惜恨爱哭]|不[疼痛])|绞着|绞痛|刺痛";
export const PRESSES = "压得|压住|压迫|勒|箍|[揪攥捏抓][着住]|踩着|撕[开裂]|裂开";

const SIDE_OF_BODY = "(?:的?(?:半边?|身[子体]?|脸|手脚?|胳膊|手臂|臂|腿|脚|嘴角?|脸颊|肢体))";
export const ONE_SIDE = `(?:[左右]半?边?|半[边个侧张]|一[边侧]|单侧)${SIDE_OF_BODY}`;
export const FAILS =
  "(?<![压坐蹲跪睡芝枕])发?麻(?![烦将辣花袋雀婆利醉])|木了|木木?的|发木|[无没]有?(?:力气?|劲|知觉|感觉)|使不上[力劲]|不听使唤|抬不起|举不起|[动提拿握抓]不[了住]|不会动|不能动|不动了?$|耷拉|垂着|往下[垂掉坠]|歪";

export const RELATIVE =
  "爸|妈|爹|娘(?!娘)|爷爷?|奶奶|外公|外婆|姥姥|姥爷|公公|婆婆|阿公|阿嬷|阿婆|老公|老婆|老伴|老头子?|老太太?|爱人|对象|男朋友|女朋友|男友|女友|哥|姐|弟|妹|叔|舅|姑|姨|媳妇|丈夫|妻子";
export const CHILD =
  "孩子|小孩|[宝小]宝|宝贝|[小大俩]?娃|儿子|女儿|闺女|孙子|孙女|外孙|小朋友|婴儿|老[大二](?!爷|妈)|小家伙|[两二三四五六七八]岁";
export const OTHER = `${RELATIVE}|${CHILD}|老人|室友|舍友|同事|同学|朋友|闺蜜|兄弟|工友|师傅|邻居|客人|乘客|大[叔爷哥]|他(?!妈)|她|有个?人`;

/** Not a finger, a mirror, a stone or the hair, whose names hold the same character. */
export const HEAD = "(?<![指骨石镜枕罐馒木拳码龙街里外])头(?!绳|发(?![晕昏沉麻胀蒙懵热烫]))";

/** What dies, kills or takes its leave in jest only. */
const PET =
  "[小大]?[猫狗][咪狗]?|兔子?|仓鼠|金鱼|乌龟|鹦鹉|公?母?鸡|鸭子?|大?鹅|小?鱼|蚊子|蟑螂|老鼠|多肉|绿萝|仙人掌|[鲸飞]鱼|海豚|[鱼虾蟹鸟]";
export const THING =
  "钱包|存款|工资|余额|信用卡|花呗|基金|股票|手机|电脑|平板|耳机|键盘|路由器|系统|u盘|电池|电量|充电宝|打印机|空调|冰箱|洗衣机|闹钟|头发|发际线|脑?细胞";
/** A pet or a thing that a clause is about: "my purse killed itself", not "walking the dog I thought of dying". */
export const THING_ALONE = new RegExp(
  `^(?:[^着带抱和跟陪想看把给为没了]{0,8}[的家里只条台]|[这那我]个?|[今昨]天)?(?:${PET}|${THING})(?:比我|也|又|都|突然|已经|好像|要|快|直接|终于|刚|真的|它们?|居然|会|能|[今昨]天|在|集体|为什么)*$`,
  "u",
);
export const FOOD =
  "奶茶|啤酒|可乐|咖啡|火锅|烧烤|烤串|红烧肉|肥肉|泡面|面条|蛋糕|甜[品食点]|碳水|米饭|辣条|炸鸡|零食|夜宵|海鲜|薯[条片]|饺子|汤圆|粽子|西瓜|苹果|水果|小龙虾|螺蛳粉";

export const NO_ANSWER =
  "(?:[叫喊](?!到)|推|摇|拍|晃|掐|逗|戳|弄)(?!闹)[^,]{0,7}?(?:不太?醒(?!我)|不应(?!该)|没有?反应|没动静|没有?回应|不答应|没应|不吭声|也不动|都不动|不睁眼|没声)";

/** What strikes suddenly, by the names that everybody knows. */
export const SEIZURE =
  "心脏病|心[肌]?梗死?|心肌梗[死塞]|心绞痛|心衰|心脏骤停|脑梗[死塞]?|脑溢血|脑出血|脑卒中|中风|休克|惊厥|癫痫|哮喘|肺栓塞|气胸";

export const MEDICINE =
  "药[片丸粒水]?(?![酒膳店房师妆香草食监糖材箱盒膏效])|安定|褪黑素|布洛芬|头孢|阿司匹林|对乙酰氨基酚|泰诺|胰岛素|[降止][压糖疼痛]片|感冒灵|胶囊|扑热息痛|碳酸锂|美沙酮|[西洛]汀|舍曲林|替林|丙戊酸|奥氮平|二甲双胍|华法林|地高辛|优甲乐|秋水仙碱|白加黑|镇静剂";
export const TAKE = "[吃吞服喝嗑咽][下用掉]?了?";
export const COUNT = "(?:\\d{2,}|[二两三四五六七八九]?十[一二三四五六七八九几多来]*|几十|上百|一百)多?[片粒颗]";
export const MANY = `一?整[瓶盒板把]|[一半两三]瓶|[半两]盒|[半一两]板|一?大把|一把|${COUNT}`;
