import { toSimplified } from "@/core/simplified";

export type ConsultControl = "pause" | "finish" | "summarize" | "resume";

const META_TALK =
  /我在写|角色[说想]|(?:词|短语|按钮).{0,6}(?:意思|含义)|[「“](?:暂停|结束|继续)(?:咨询|问诊)[」”].{0,12}(?:意思|解释)/;
const PAUSE_WITH_TOPIC = /(?:先|暂时)到这[儿里].{0,22}(?:只想|聊点|聊聊|不用分析)/;
const FINISH =
  /(?:结束|完成|关闭|收尾|结案).{0,8}(?:咨询|问诊)|(?:咨询|问诊).{0,8}(?:结束|到这儿|到这里|结案)|先到这[儿里]|[想请要]结案/;
const SUMMARIZE =
  /(?:先|帮我|可以|信息够|直接|要个|做个|给我).{0,15}(?<!工作|年终|年度|周)(?:总结|小结|归纳|回顾)|^(?:总结|小结|归纳)(?:一下|下)?[。！!？? ]*$/;
/** "Sum up my last seven days" asks for sleep data, not for the end of a case. */
const SUMMARY_OF_NIGHTS =
  /(?:总结|小结|归纳|回顾)(?!.*(?:咨询|问诊|[聊谈])).*(?:昨[晚天夜]|最近|过去|[这本上]周|今天|\d\s*天)/;
const RESUME =
  /^(?!.*故事)(?:好的?[，,。 ]*|我们|那|还是|请|现在\s*)*(?:继续(?:刚才|之前|上个|本次|原来|我的|那个|这次|上面的|咨询|问诊|早醒|入睡|失眠)|接着(?:刚才的)?(?:咨询|问诊)|(?:回到|接着聊)(?:刚才|之前|原来|上个|睡眠|失眠|早醒|入睡|用药|这个|那个|前面|上面)|继续[。！! ]*$)/;
const PAUSE =
  /(?:^|[，,。]\s*)先?(?:暂停|挂起)(?:一下(?!声音|音乐|雨声|白噪音)|刚才|之前|这次|这场|咨询|问诊|[。！!，,\s]|$)|(?:^|[，,。\s])先?停(?:一?下|一停)(?:这[次场])?(?:咨询|问诊)?吧?(?:[。！!，,\s]|$)|(?:咨询|问诊|上一案).{0,10}(?:暂停|挂起)|(?:先|暂时)不(?:聊|问|回答|分析|谈)|等我说继续/;
/** Leaves a consultation, if there is one; said in an ordinary talk, it belongs to that talk. */
const TURN_AWAY =
  /不想.{0,8}(?:问卷|回答)|只想.{0,8}(?:说说|聊聊|倾诉|有人听)|先听我说|(?:等会儿?|等下|待会儿?|回头|晚点|改天|明天)再[说聊谈]|(?:^|[，,。\s]|算了)我?(?:不想?|别)再?(?:[聊谈]这个|[聊问谈说](?:这个)?了)|^(?:[好行]了?|那|嗯)*[，,\s]*就(?:先|到)?这样吧|\S{2}[，,。！!\s]+晚安[啦了哦呀～~。！!\s]*$/;

/**
 * A typed command about the consultation itself. Without a case, active or paused, "let's sum up" and "that's all for
 * today" are ordinary talk: callers that know of none pass `hasCase` false.
 */
export function classifyConsultControl(text: string, hasCase = true): ConsultControl | null {
  const message = toSimplified(text.trim());
  if (!message || META_TALK.test(message)) return null;
  if (PAUSE_WITH_TOPIC.test(message)) return "pause";
  if (FINISH.test(message)) return hasCase || /咨询|问诊|结案/.test(message) ? "finish" : null;
  if (SUMMARIZE.test(message)) return hasCase && !SUMMARY_OF_NIGHTS.test(message) ? "summarize" : null;
  if (RESUME.test(message)) return "resume";
  return PAUSE.test(message) || (hasCase && TURN_AWAY.test(message)) ? "pause" : null;
}
