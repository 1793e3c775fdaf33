/** What is said to Velmo while a question stands open, and answers nothing. */

const GREETING =
  /^(?:hi|hello|hey|嗨|哈喽|[你您]好|在[吗嘛不]|在不在|有人吗|早|早安|(?:早上|中午|下午|晚上)好|我又?(?:回来|来)了)[呀啊呢～~！!。，,？?\s]*$/i;
const PARTING = new RegExp(
  `^(?:(?:${[
    "[那嗯哦行]|等(?:一下|一?会儿?|等)|稍等|好的?|收到|明白|知道了|听?懂了|有道理|说得对|ok",
    "(?:谢谢|多谢|感谢|辛苦)(?:[你您]|velmo)?|不用了?(?=[，,\\s]*谢)",
    "晚安|拜|再见|回见|明[天儿]见|(?:明天|改天|回头|下次|晚点)再?(?:聊|说|见)|今[天晚]?[先就]这样",
    "我[想要]睡觉?|睡[了啦咯]|我(?:好|太|有点)?困死?了|困了(?=[，,\\s]*我?[先去要睡])",
    "那?我?(?:先|要|得|该|去|准备){1,3}(?:睡觉?|休息|洗[澡漱脸]|下线?|撤|走|忙)去?[了啦咯喽]|睡觉?去[了啦咯喽]",
  ].join("|")})[了啦呀啊吧～~！!。，,\\s]*)+$`,
  "i",
);
const LONGEST_PARTING = 24;
const INTERJECTION = /^[哈嘿呵嘻唉哎呃额噢…。.，,！!？?～~\s]+$/;
const REFUSAL =
  /^(?:我|真的)*(?:不想|不愿意?|懒得|没心情|不要|别)再?(?:回答|说(?!话)|问|聊|提|谈)|^(?:不告诉你|保密|别管我|要你管|(?:算[了啦])+吧?[。！!\s]*$)/;

export const DEFINITION_QUESTION = /什么意思|(?<!不)是什么(?!时候)|怎么读/;
export const HELP_QUESTION = /怎么办|咋办|不会有事|怎么处理|怎么整|怎么才能|怎么回事/;
/** "Help me", but not "I help my mother". */
const REQUEST =
  /^(?:请|麻烦|velmo[，,\s]*|那?你)*(?:(?:帮|陪|给|带|教|提醒|告诉)我(?![妈爸爷奶老孩女儿媳朋家姐妹哥弟同开])|[讲说]个|唱[首个]|放[点首个一]|播放|打开|关掉|换[个首]|推荐|记住|我[想要]听)/i;
/** About Velmo, but not about what it said or played. */
const OF_VELMO = /^你(?!(?:放|说|讲|给|推荐|教|上次|刚才).{0,6}的)/;
const ASKED = /[？?]\s*$|吗[。！!\s]*$|(?<![什那这多怎])么\s*$/;
const QUESTION =
  /(?:多少|多久|几点|怎么|哪[个种些]).{0,6}(?:正常|合适|[最才]好|才[对行])|(?<!没)有[什啥]么?(?:关系|用|办法|区别)|^(?:那|所以|请问|我想[问知]道?)*(?:为什么|为何|凭什么|干[嘛吗]|怎么(?!说|.{0,8}[都也])|怎样|能不能|可不可以|可以.{0,10}吗|是不是|会不会|要不要|有没有|多久|多少(?!有)|(?:哪|谁|几点|什么时候)(?!.{0,5}[都也])|什么[是叫])/;

/** A greeting, thanks, a goodbye, a sigh or a refusal: it says nothing of any matter. */
export function isMereCourtesy(text: string): boolean {
  if (text.length <= LONGEST_PARTING && PARTING.test(text)) return true;
  return [GREETING, INTERJECTION, REFUSAL].some((words) => words.test(text));
}

/** "I keep wondering what to do" tells what is on somebody's mind. */
const WORRY = /(?<!冥)想(?!问|知道)|愁|担心|琢磨|纠结|不知道|说不/;

/** A question or a request: Velmo is to answer now, not the user. */
export function wantsAnswer(text: string): boolean {
  if (REQUEST.test(text) || OF_VELMO.test(text) || ASKED.test(text)) return true;
  return !WORRY.test(text) && (QUESTION.test(text) || HELP_QUESTION.test(text) || DEFINITION_QUESTION.test(text));
}
