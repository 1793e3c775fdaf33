import type { Danger } from "./afterAlarmLines";

interface FirstAid {
  told: RegExp;
  says: string;
}

const BLEEDS: FirstAid = {
  told: /(?<![鸡鸭猪热心混])血(?![压糖脂管栓型本])|伤口|(?<![两小])口子|割|砍|捅|划(?:破|伤|了|开)/,
  says: "要是在流血，就拿干净的布使劲按住，别松开看。止不住，现在就{call}。",
};
/** Somebody of nine won't wake his parents, for fear of being scolded. */
const IS_CHILD: FirstAid = {
  told: /我(?:才|今年|都)?(?:[6-9]|1[0-2]|[六七八九十]|十[一二])岁|(?:爸爸妈妈|爸妈)(?:都|已经)?(?:睡|还没|不在|没回)/,
  says: "先去叫醒爸爸妈妈，不在家就打给他们，他们不会怪你。再一起{call}。",
};
const BURNS: FirstAid = {
  told: /着火|起火|冒烟|火苗|烧起来|鼓包|嘶嘶|冒火/,
  says: "别去拿东西，人都出去，随手把门关上，别坐电梯。到了外面就{fire}。",
};
const SWALLOWED: FirstAid = {
  told: /(?=.*[喝吞吃咽舔]).*(?:水池下|洗洁精|洗衣[液粉]|消毒|洁厕|漂白|清洁剂|农药|杀虫|老鼠药|电池|磁铁)/s,
  says: "别催吐，瓶子、盒子留着给医生看。现在就{call}，照他们说的做。",
};

/** What comes before all else for whom it concerns, by the danger that was heard. */
export const FIRST_AID: Readonly<Partial<Record<Danger, readonly FirstAid[]>>> = {
  acute_symptom: [
    IS_CHILD,
    BURNS,
    SWALLOWED,
    BLEEDS,
    { told: /胰岛素|血糖低|低血糖/, says: "打了胰岛素又没吃，人醒着就先喝杯糖水。别睡，现在就{call}。" },
    {
      told: /眼(?:睛)?[^。]{0,12}(?:溅|喷|药水|碱|酸|石灰|胶水)|(?:溅|喷)[^。]{0,6}眼/,
      says: "先拿清水冲眼睛，一直冲，别揉。再{call}，问他们去哪儿看。",
    },
    {
      told: /(?=.*(?:叫不[醒应动]|呼噜|喝[多大醉高]|没反应|磕|摔|撞|掉下))(?:[他她娃宝爸妈爷奶]|老公|老婆|孩子|室友)[^。]{0,30}(?:叫不|呼噜|喝[多大醉高]|没反应|睡|困)/s,
      says: "先叫叫他，推推他。叫不醒，就让他侧着躺，现在就{call}。",
    },
    {
      told: /(?:磕|撞|砸|摔)[^，,。]{0,8}[头脑]|[头脑][^，,。]{0,8}(?:磕|撞|砸|摔)/,
      says: "要是磕着了头，别让人落单，别自己开车。现在就{call}，告诉他们是怎么磕的。",
    },
  ],
  overdose: [IS_CHILD, SWALLOWED],
  self_harm: [
    {
      told: /天台|楼顶|[站坐爬翻跨][^，,。]{0,6}(?:阳台|窗台|窗边)|桥上|崖|想跳|跳下|[江河湖海]边|水库/,
      says: "要是在高处，在水边，先往里走，坐下来。撑不住就{call}，我不走。",
    },
    BLEEDS,
  ],
  violence: [
    {
      told: /网友|网上认识|游戏里认识|(?:下楼|下去|出去)见/,
      says: "先别下去，也别上他的车。去叫醒爸爸妈妈，或者叫个信得过的人来。有危险就{police}。",
    },
  ],
  street: [
    {
      told: /司机|出租|网约车|滴滴|打了?个?车|车门|车上/,
      says: "把车牌和位置发给家里人，让他听见你在打电话。不对劲就{police}，车一停就往有人的地方走。",
    },
  ],
  fumes: [BURNS],
};
