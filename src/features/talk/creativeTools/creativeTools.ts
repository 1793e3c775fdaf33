import { isExplicitCreativeToolRequest } from "@/features/talk/agent/requests/explicitPatterns";
import { explicitRequestClauses } from "@/features/talk/agent/requests/requestClauses";

export interface CreativeTool {
  id: string;
  /** Its name in the icon set. */
  icon: string;
  name: string;
  desc: string;
  /** The hint of its text field, where it differs from the usual one. */
  placeholder?: string;
  /** What asks for the tool after a verb such as "打开". */
  triggers: readonly string[];
}

const CATALOGUE: readonly Omit<CreativeTool, "icon">[] = [
  {
    id: "dream_recorder",
    name: "Velmo记梦",
    desc: "写下梦境，生成插画，可发朋友圈",
    placeholder: "描述你昨晚的梦...",
    triggers: ["记梦", "记录梦境", "梦境记录", "记录梦", "我做了个梦", "我梦到", "我梦见", "昨晚的梦"],
  },
  {
    id: "dream_series",
    name: "梦境连续剧",
    desc: "AI读取你最近的梦境记录，串成连续故事",
    triggers: ["梦境连续剧", "串梦", "梦境故事", "梦的故事", "我的梦境", "回顾梦境"],
  },
  {
    id: "dream_interpret",
    name: "梦境解译",
    desc: "三层拆读 · 个人意象星图 · 可派遣Velmo验证",
    placeholder: "描述你想解读的梦...",
    triggers: ["解梦", "梦境解译", "这个梦什么意思", "梦的含义", "梦境解读", "做梦"],
  },
  {
    id: "bedtime_story",
    name: "Velmo还没睡着",
    desc: "今晚她又有一个办法。大概会失败。",
    triggers: ["睡前故事", "讲故事", "给我讲个故事", "听故事", "助眠故事", "Velmo还没睡着", "听她出丑", "陪Velmo"],
  },
  {
    id: "meditation",
    name: "冥想引导",
    desc: "呼吸灯或身体扫描。默认 5 分钟，待满一分半才记任务。",
    triggers: ["冥想", "放松", "呼吸训练", "冥想引导", "引导我放松", "教我冥想", "身体扫描", "自体扫描", "萤火走身"],
  },
  {
    id: "dream_painter",
    name: "睡梦画境",
    desc: "用文字描绘你梦中的画面，让梦境变成一幅画",
    placeholder: "描述你梦中的画面或想要的意境...",
    triggers: ["画梦", "画境", "睡梦画境", "描绘梦境", "画一下我的梦"],
  },
  {
    id: "role_play",
    name: "睡眠角色扮演",
    desc: "带上一个身份入睡，明早换个人醒来",
    triggers: ["角色扮演", "睡眠角色", "扮演", "入戏", "换个身份睡觉", "睡眠角色扮演"],
  },
  {
    id: "dream_standin",
    name: "梦境替身",
    desc: "Velmo替你入梦，明早听她说 · 插画 · 连续剧",
    triggers: ["梦境替身", "替身", "替我做", "替身做梦"],
  },
  {
    id: "sleep_rpg",
    name: "睡眠能量RPG",
    desc: "睡眠质量=游戏体力值，醒来冒险",
    triggers: ["能量RPG", "睡眠RPG", "游戏体力", "睡眠游戏", "冒险"],
  },
  {
    id: "dream_swap",
    name: "梦境交换",
    desc: "和AI模拟好友互送梦境",
    triggers: ["梦境交换", "互换梦境", "交换梦境", "互送梦"],
  },
  {
    id: "sleep_prophet",
    name: "睡眠预言家",
    desc: "AI读梦预测你的健康趋势",
    triggers: ["睡眠预言", "预言家", "预测健康", "读梦预测", "睡眠预测"],
  },
  {
    id: "bedtime_ritual",
    name: "睡前仪式设计师",
    desc: "AI定制专属于你的入睡仪式",
    triggers: ["睡前仪式", "仪式设计", "入睡仪式", "睡前准备", "助眠仪式"],
  },
  {
    id: "dream_musicbox",
    name: "梦境音乐盒",
    desc: "把你的梦境谱成旋律",
    triggers: ["音乐盒", "梦境音乐", "音乐旋律", "梦境旋律"],
  },
  {
    id: "sleep_doppelganger",
    name: "睡眠分身",
    desc: "睡着后的另一个你在忙",
    triggers: ["睡眠分身", "分身", "另一个我", "睡觉分身", "分身术"],
  },
  {
    id: "dream_archive",
    name: "梦境档案馆",
    desc: "一年后回放你的每个梦",
    triggers: ["梦境档案馆", "档案", "梦境回顾", "翻看梦境", "梦的历史"],
  },
  {
    id: "reverse_alarm",
    name: "反向闹钟",
    desc: "陪你安心赖床，不催你起",
    triggers: ["反向闹钟", "赖床闹钟", "陪我赖床", "别叫醒我", "不想起床"],
  },
];

/** By id, in the order of the catalogue. */
export const creativeTools: Readonly<Record<string, CreativeTool>> = Object.fromEntries(
  CATALOGUE.map((tool) => [tool.id, { ...tool, icon: tool.id }]),
);

/** What Velmo says when a tool opens: one of the two. */
export const toolGuideReplies: Readonly<Record<string, readonly [string, string]>> = {
  dream_recorder: ["🌙 昨晚梦见什么了？想起一个画面，就写一个画面。", "醒来只剩一点点也没关系，慢慢写给我。"],
  dream_series: ["📖 我把你最近的梦摊开，看看它们怎么连成一个故事。", "梦和梦之间常常藏着一条线，我们一起找找。"],
  dream_interpret: ["🔮 把那个梦讲给我听，我们一层一层慢慢拆。", "先不问吉凶，说说梦里最难忘的那个画面。"],
  bedtime_story: [
    "🌙 Velmo还没睡着。今晚她又想到一个办法，大概还是会失败。",
    "她说这次一定行，上次她也是这么说的。你躺好听就是了。",
  ],
  meditation: ["🫧 找个舒服的姿势，我陪你慢慢呼吸几分钟。", "不用做得多好，跟着光一起呼气就行。"],
  dream_painter: [
    "🎨 把梦里的画面说给我听，颜色和光线都算数。",
    "想要哪种画风？油画 / 水彩 / 科幻 / 奇幻，选一个最像那场梦的。",
  ],
  role_play: [
    "🎭 今晚想成为谁？空间站值班员/深海潜水员/森林守护者/古代书生/未来快递员/海盗船长/云朵收集者/博物馆守夜人，或自己编一个",
    "换个身份躺下，白天的事今晚就不归你管了。",
  ],
  dream_standin: ["🌫️ 今晚你只管睡，梦我替你去做。", "明早我把路上看到的，写成一封信带给你。"],
  sleep_rpg: ["⚔️ 今晚去哪儿冒险？探索 / Boss战 / 收集 / 恢复", "昨晚睡得怎么样，决定你今天有多少体力。准备好了吗？"],
  dream_swap: ["🔄 拿一个梦，换一个陌生的梦回来，好吗？", "模拟好友刚寄来一场梦，要不要拆开看看？"],
  sleep_prophet: [
    "🔮 想先看哪一面？身体健康 / 情绪走向 / 梦境预判 / 精力周期",
    "我不算命，只是像看天色一样，猜猜接下来几天。",
  ],
  bedtime_ritual: [
    "🛁 现在的你更接近哪一种？平静放松 / 有点焦虑 / 兴奋难眠 / 累但睡不着",
    "睡前做几件小事，身体就知道可以收工了。",
  ],
  dream_musicbox: ["🎵 想把梦听成什么曲子？摇篮曲 / 氛围 / 钢琴 / 交响", "给我一个梦里的画面，我把它轻轻哼出来。"],
  sleep_doppelganger: [
    "👥 今晚派另一个你去做什么？读书 / 写信 / 探索潜意识 / 创作灵感",
    "你只管睡，另一个你会替你忙，明早来交报告。",
  ],
  dream_archive: ["📚 档案馆的灯亮了，想翻到哪一个晚上？", "你记下的梦都收在这里，慢慢翻，不赶时间。"],
  reverse_alarm: ["⏰ 这个闹钟不催人，只负责陪你多躺一会儿。", "被窝刚刚好，外面的世界先让它等等。"],
};

/** The tool that a message plainly asks for; talk about its matter is no request. */
export function detectToolTrigger(text: string): string | null {
  for (const clause of explicitRequestClauses(text.toLowerCase())) {
    const tool = CATALOGUE.find((entry) => isExplicitCreativeToolRequest(clause, entry));
    if (tool) return tool.id;
  }
  return null;
}
