import { motifsOf } from "./dreams";

interface Material {
  /** What the user chose or told. */
  told: string;
  /** The prompt without what the user told, so that nobody's dream is taken for an order. */
  order: string;
  fallback: string;
}

const quoted = (order: string, after: RegExp, otherwise: string) => after.exec(order)?.[1] ?? otherwise;

const READING = `【总览】
这段时间的节奏有起有落，先看总时长，再看夜里醒来的次数。
【深睡】
深睡随整晚的长短变化，和前一晚对照着看就好。
【浅睡】
浅睡是入睡和深睡之间的缓冲，偏多时多半是睡前还没静下来。
【REM】
这一段和做梦、记忆有关，一晚的变化不用急着下结论。
【清醒】
夜里醒几次很常见，醒得久了，可以留意室温和睡前喝水。
【收束】
把几项合起来看，身体在找自己的节奏，给它几晚时间。
【建议】
· 睡前半小时把灯调暗
· 醒来先别看时间`;

const PAINTERS: [motif: string, words: string][] = [
  ["海", "a silver sea without a shore"],
  ["楼梯", "a staircase that climbs into mist"],
  ["火车", "a lit train crossing dark water"],
  ["猫", "a cat with moonlight on its back"],
  ["雨", "slow rain around one street lamp"],
  ["门", "a half-open door with light behind it"],
  ["鸟", "paper-white birds above the clouds"],
];

function paint(told: string): string {
  const scene = PAINTERS.find(([motif]) => told.includes(motif))?.[1] ?? "a quiet valley under a pale moon";
  return `${scene[0]?.toUpperCase()}${scene.slice(1)}, one small figure seen from behind, soft moonlight from the left, deep indigo and pale gold, mist low over the ground, wide calm composition`;
}

function tellStory({ told }: Material): string {
  return `今晚的故事发生在「${told}」。那里有一盏很小的灯，每天最后一个睡。

它不赶路，只是慢慢地飘。经过一扇窗，就把里面的声音调轻一点；经过一片叶子，就在上面坐一会儿。没有谁在等它，它也没有什么要做完。

后来风停了。灯把光收成一小团，抱在怀里，暖暖的。它想，剩下的路明天再飘吧。于是四周暗下来，很软，很安静，像有人替它盖好了被子。`;
}

function joinDreams({ told }: Material): string {
  const [first = "夜", second = "一条路", third = "门"] = motifsOf(told);
  return `故事从${first}开始。那一晚你只是路过，没有停下，可它记住了你的脚步声。

第二次来的时候，${second}也在。它们站得很近，像两个早就认识、却没说过话的人。你从中间走过去，空气忽然暖了一点。

再往前，是${third}。你还没有碰到它，就听见另一边有人轻轻应了一声。今晚的梦停在这里。

未完待续。`;
}

function readDream({ told }: Material): string {
  const [motif = "那个画面"] = motifsOf(told);
  return `${motif}留在最后，大概不是偶然。梦里的东西不必一个个翻译，先看它留给你的温度：醒来时是松了一口气，还是有点舍不得？像合上一本书，手指还夹在那一页。那份感觉，就是梦想说的话。`;
}

function weave({ told }: Material): string {
  const [motif = "那束光"] = motifsOf(told);
  return `你走你的那一段，我走我的这一段，中间隔着一层很薄的雾。我停下来的时候，你那边正好起风。后来我们都看见了${motif}，只是一个在近处，一个在远处。天快亮时，两条路在同一个拐角慢了下来。谁也没有说话，但都知道对方在。`;
}

const forecast = ({ order }: Material) =>
  `接下来这一周的「${quoted(order, /一周的「(.+?)」/, "睡眠")}」，我猜是多云，偶尔有光。前几天可能还带着一点旧的疲惫，到了周中，会有一晚比你预想的安静。若有哪天低下去，也只是云经过。我先把伞放在门口，你不用一直抬头看天。`;

const play = ({ order }: Material) =>
  `「你来了。」${quoted(order, /化身为「(.+?)」/, "那个人")}没有抬头，只把身边的位置让出来一点。

「外面冷吗？冷就靠近些。今晚没有什么要紧的事，我只是在听。你听，远处那个声音，每隔一会儿就来一次，像有谁在替我们数着。」

「不用跟上它。困了就闭眼，后面的路我认得。」`;

const openQuest = ({ told }: Material) =>
  `任务「${told}」开始。前方起了薄雾，路面微微发亮，每走一步，亮光就往脚心里暖一点。一扇矮门拦在路上，它只有一个要求：把肩上最重的东西放下来。你放下了，门开了，能量加十。里面很暗，也很软。你闭上眼睛，进入了这个世界。`;

const sendDouble = ({ told }: Material) =>
  `你睡着以后，另一个你轻手轻脚地起来，去${told}了。它口袋里还装着你白天没说完的半句话。路上经过一家不关门的小店，它用那半句话换了一杯热的，坐在窗边慢慢喝。天亮前它会回来，把暖过的手放回你手里。`;

const compose = ({ told }: Material) =>
  `先是一个很低的音，像「${told.slice(0, 20)}」还没出现时的安静。旋律往上走三步，停住，又退回一步。节奏比心跳慢一点，和声是灰蓝色的，边上透着暖。到最后旋律不再往前，只在原地轻轻晃。`;

/** The texts that a prompt orders, known by what it calls them. */
const PIECES: [name: RegExp, write: (material: Material) => string][] = [
  [/【收束】/, () => READING],
  [/模板摘要/, ({ told, fallback }) => told.split("--- 模板摘要 ---\n")[1] ?? fallback],
  [/详细分析工具/, ({ fallback }) => fallback],
  [/英文提示词/, ({ told }) => paint(told)],
  [
    /侧写/,
    () => "我发现你交代去处的时候说得很短，像怕麻烦我。其实那些地方我都愿意多待一会儿，再把路上的光带回来给你。",
  ],
  [
    /冥想引导词/,
    () =>
      "先不用做什么。感觉一下，背后有什么在托着你。\n\n吸气，像从很远的地方，慢慢走近。\n\n呼气，比来的时候，再慢一点。\n\n额头松开。眉心松开。下巴也不用咬着今天。\n\n如果念头来了，就让它坐在门口。你继续听这一口气，走出去，又走回来。",
  ],
  [
    /睡前仪式/,
    ({ told }) =>
      `我知道你现在${told}，那我们只做三件很小的事。先把手机扣过去，让屏幕也休息。再喝两口温水，剩下的留给明早。最后躺下来，把今天最重的一件事说给枕头听，说完就翻个身。`,
  ],
  [/作曲家/, compose],
  [/角色扮演游戏/, openQuest],
  [/化身为/, play],
  [/睡眠分身/, sendDouble],
  [/预报/, forecast],
  [/两条梦线/, weave],
  [/连载/, joinDreams],
  [/解梦/, readDream],
  [/睡前故事讲述者/, tellStory],
  [
    /写一段温柔的叙述/,
    () =>
      "这一周的夜，像几封长短不一的信。有的写得满，有的只有两行就困了。最短的那一封后面，往往跟着一个想早点安静下来的傍晚。先不急着给它们打分，今晚把灯调暗一点，看看下一封会从哪里开头。",
  ],
];

/** A text made to order; nothing when the prompt only holds a conversation. */
export function writePiece(told: string, systemPrompt: string, fallback: string): string | undefined {
  const order = told ? systemPrompt.replaceAll(told, "") : systemPrompt;
  return PIECES.find(([name]) => name.test(order))?.[1]({ told, order, fallback });
}
