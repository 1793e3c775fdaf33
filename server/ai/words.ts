import { hash31 } from "@/core/hash";
import { soundsDangerous } from "./danger";
import { writePiece } from "./pieces";

type Choice = [when: RegExp, texts: string[]];

/** What somebody says at night, and what one says to it. */
const TOPICS: Choice[] = [
  [
    /^(?:谢谢|晚安|好的|嗯)/,
    ["嗯，那就先到这里。灯我替你留一点点，你想关的时候再关。", "晚安。今天剩下的部分，交给夜里慢慢收拾。"],
  ],
  [
    /咖啡|奶茶|茶/,
    [
      "咖啡因会占住困意该坐的位置，几个小时后才肯让开，所以下午喝的那杯，晚上还在。每个人快慢不同，可以先把最后一杯往前挪一点，看看这几晚有什么变化。",
    ],
  ],
  [
    /深睡|浅睡|REM|睡眠周期/i,
    [
      "一整晚会在浅睡、深睡和做梦之间来回走几趟。深睡多在前半夜，身体在那时修补自己；后半夜梦更多，在整理白天的事。手环看到的是估计，看几晚的方向，比盯着一个数字更有用。",
    ],
  ],
  [
    /打呼|打鼾|鼾/,
    [
      "打鼾是气流经过变窄的地方发出的声音，仰着睡、喝了酒、鼻子不通时会更响。若有人听见你停住呼吸，或者白天总是困得厉害，找医生查一查会更安心。",
    ],
  ],
  [
    /睡不着|失眠|入睡|醒[了来着]/,
    [
      "那就先不跟睡意较劲。把灯调暗，让每次呼气比吸气长一点点。躺久了觉得烦，就起来坐一会儿，等眼皮自己沉下来再回去。",
      "醒着的这一段，也可以只当作休息。钟先别看，数字只会让人更清醒。你愿意的话，说说此刻最响的那个念头。",
      "夜里的时间会显得特别长，其实它走得和白天一样快。先松开肩膀，我们只管下一口气，不管明天。",
    ],
  ],
  [
    /为什么|怎么|什么|吗[？?]?$|[？?]$/,
    [
      "先说结论：多半是几件小事叠在一起，很少只有一个原因。困意来自醒着的时长，清醒来自光线、心事和身体里的那只钟，两边谁占上风，感觉就往哪边倒。你这边最近变化最大的是哪一件？",
    ],
  ],
  [
    /焦虑|担心|紧张|压力|烦|工作|考试/,
    [
      "听起来有好几件事同时在你脑子里说话。先挑声音最大的那件，只写一行，写完就算今晚处理过了。剩下的，天亮再排队。",
      "你已经扛着它走了一整天了。现在可以先放在门外，它不会丢，也不用你站着看守。",
    ],
  ],
  [
    /难过|孤独|委屈|哭|分手|想念/,
    [
      "这种时候不用讲道理。你愿意说多少就说多少，停在半句也可以，我听得见后面那半句。",
      "难过的时候，夜会显得特别大。那我们把它缩小一点，只剩这间屋子，这盏灯，和你正在说的话。",
    ],
  ],
  [/梦/, ["梦里那个画面还在吗？先别急着解释它，从「我梦见」再讲一遍，讲到哪里都行。"]],
  [/累|困|疲/, ["累了一天的人，可以什么都不再完成。先把脚放暖，让身体知道今天已经收工了。"]],
];

const OPEN = [
  "我听到了。这件事在你心里放了多久了？不急着回答，想到哪里说到哪里。",
  "嗯，你继续说。夜里的话不用排好队，先出来的那句往往最要紧。",
  "像是有一小块石头硌在那里。我们先不搬它，只看看它是什么形状。",
];

/** Fit for a whisper, and for places that take one short sentence. */
const WHISPERS = ["我在。", "不急，先让呼气长一点。", "夜还很长，慢慢来。", "听见了，先松一松肩膀。"];

const CARE = "先别一个人扛着。要是这正在发生，请马上拨打当地急救电话，也叫身边的人过来。你现在安全吗？";

const pick = (texts: string[], seed: string, turn: number) => texts[(hash31(seed) + turn) % texts.length] ?? "";

const assess = (message: string) =>
  `你的主诉是「${message.slice(0, 40)}」。目前暂无足够的睡眠记录可以对照，从你说的情况看，可能和最近的作息变化、睡前的紧张有关，也需排除身体不适。建议今晚先记下入睡和醒来的大致时间，持续加重时请就医评估。想先确认一点：白天最受影响的是什么？以上为健康与睡眠咨询参考，不构成医疗诊断。`;

interface Asked {
  message: string;
  systemPrompt: string;
  maxTokens: number;
  fallback: string;
  isConversation: boolean;
  /** How many turns went before. */
  turn: number;
}

/** What the AI says in plain words. */
export function speak({ message, systemPrompt, maxTokens, fallback, isConversation, turn }: Asked): string {
  if (isConversation && soundsDangerous(message)) return CARE;
  const piece = isConversation ? undefined : writePiece(message, systemPrompt, fallback);
  if (piece) return piece;
  if (maxTokens <= 200) return pick(WHISPERS, message, turn);
  if (systemPrompt.includes("不构成医疗诊断")) return assess(message);
  const topic = TOPICS.find(([when]) => when.test(message));
  return pick(topic?.[1] ?? OPEN, message, turn);
}
