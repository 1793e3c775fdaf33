import { describe, expect, it } from "vitest";
import { nightSchoolTools } from "@/features/play/nightSchool/tools";
import { shopTools } from "@/features/play/shop/shopTools";
import { taskTonightTool } from "@/features/play/tasks/tonightTool";
import { bedtimeStoryTool } from "@/features/talk/bedtimeStory/bedtimeStoryTool";
import { detectToolTrigger, registerCreativeTools } from "@/features/talk/creativeTools/creativeTools";
import { dreamTalk } from "@/features/talk/dreams/join";
import { registerAgentTools } from "../joinedTools";
import { resolveAgentTool } from "../registry";

registerAgentTools([...(dreamTalk.tools ?? []), ...nightSchoolTools, taskTonightTool, ...shopTools]);
registerCreativeTools([...(dreamTalk.creativeTools ?? []), bedtimeStoryTool]);

const toolFor = (text: string): string =>
  resolveAgentTool(text, { requireExplicitIntent: true })?.tool.id ?? detectToolTrigger(text) ?? "none";

/** What people say of their own accord, one sentence a line. What Velmo offers them to say stands in `offeredWords.test.ts`. */
const spoken = {
  "sleep.last_night": `
    昨晚睡的咋样啊
    我昨晚醒了几回
    昨晚睡得怎么样
    昨晚睡得怎么样呢
    我昨晚睡得怎么样啊
    我昨晚睡了多久
    昨晚睡了几个小时
    昨晚我睡得好吗
    昨天晚上睡得怎么样
    昨晚深睡多少
    昨晚评分多少
    查看昨晚睡眠
    查看昨晚睡眠数据
    帮我看看昨晚睡得怎么样
    Velmo，看一下昨晚的睡眠
    昨晚睡眠报告
    看看昨晚的睡眠报告
  `,
  "sleep.summary": `
    这几天睡得怎么样
    最近一个月怎么样
    我最近7天睡眠怎么样
    最近睡得怎么样
    最近两周睡得怎么样
    看看最近一个月的睡眠趋势
    看看我的睡眠记录
    统计一下最近十天的睡眠
    上周睡得怎么样
    上个月睡得好吗
    睡眠趋势
  `,
  "sleep.report": `
    看看我的睡眠报告吧
    看看14天的报告
    帮我解读一下睡眠报告
    生成周报
    上周的睡眠报告
  `,
  "sleep.correlation": `
    看看咖啡对我的睡眠评分有没有影响
    分析一下运动和我最近睡眠数据的关系
  `,
  "device.measure": `
    测一下健康快照
    请帮我测一下心率吧
    能帮我测一下血氧吗
    我现在心率是多少
  `,
  "device.connect": `
    连接我的项链
    连接我的戒指
    可以帮我连接一下手环吗
  `,
  "device.status": `
    戒指连上了吗
    查看设备状态
  `,
  "sound.play": `
    再小声一点
    我睡了
    Velmo，我睡了
    太吵了 小声点
    换成海浪
    音量大点
    停一下音乐
    放点雨声
    放点音乐
    给我放一段海浪声
    睡不着，放点白噪音吧
    我想听雨声
    我要听海浪
    可以播放篝火声吗
    打开白噪音
    声音小一点
    大声点
    把声音关掉
    我要睡了，晚安
    我准备睡了
    我想听瀑布声
    想听雨声
    打开篝火
    放粉红噪声
    来点涧流
    播放窗缝风
    今晚放点雨声
    现在我想听海浪声
    睡前给我放点白噪音
    把声音调小一点
    关掉白噪音
    那放点雨声吧
    今晚给我放点雨声好不好
    来个雨声
    播一下海浪
    我要听雨声睡觉
    楼上好吵，放点白噪音盖一下
    回头再说，放点雨声
    我去睡了哈
    放點雨聲
  `,
  "chain.connect_measure": "连上手环测血氧",
  "shop.search": `
    帮我找一下助眠眼罩
    搜茶
  `,
  "sleep.night_lab.advice": "我的秘方",
  dream_recorder: "VELMO，打开velmo记梦",
  "shop.open": `
    打开商城吧
    去睡眠商城
  `,
  "task.tonight": `
    帮我安排一下今晚
    帮我规划今晚
    今晚的任务是什么
    今夜任务推荐
    那今晚帮我安排一下
  `,
  "dream.record": `
    记个梦：我在海边飞
    帮我记一下昨晚的梦
    记梦，梦到外婆在包饺子
    我要记个梦
    我刚做了个梦，帮我记一下
    刚才梦见我妈了，你帮我记下来吧
    准备睡了，帮我记个梦
  `,
  "persona.analyze": "分析一下我的睡眠类型",
  "memory.recall": `
    你还记得什么
    你还记得我什么
    查看Velmo的记忆
  `,
  "sleep.monitor": `
    开启监测
    开始看我睡觉吧
    那手机搁枕头边上行不行
    没戴那玩意儿 你还能知道我睡得好不好吗
  `,
  "sleep.entry": `
    帮我记录昨晚睡了7个小时
    昨晚12:30睡，7:10起床，帮我记下来吧
    录入睡眠
  `,
  meditation: `
    打开冥想
    带我冥想
    冥想
    我想冥想
    身体扫描
    带我做呼吸
    放松一下
    帮我放松
    陪我做一下呼吸练习
    做五分钟冥想
    教我478呼吸
  `,
  bedtime_story: `
    讲个故事哄我睡
    今晚讲个故事吧
    我想听个故事
    講個故事
  `,
  dream_interpret: "帮我解个梦",
  dream_standin: "你替我续看吧",
  dream_archive: `
    我以前梦到过雨吗
    梦日记
    看看我的梦日记
  `,
  sleep_rpg: "开始睡眠RPG",
  role_play: "我要扮演",
  reverse_alarm: "打开反向闹钟",
  none: `
    你昨晚睡得怎么样
    你睡了吗
    你睡了？
    记得昨晚的梦吗
    记一下我梦想当老师
    那个雨声
    播客的声音
    把声音关小一点好难
    孩子睡了
    他已经睡了
    睡眠很重要
    昨晚没睡好
    手机放枕头边有辐射吗
    我爸去医院做睡眠监测
    上周出差了
    昨晚又失眠了
    昨晚雨声好大
    外面雨声好大睡不着
    听到外面的雨声就想家
    听到风声就睡不着
    打开窗户听风声
    放学路上听到雨声
    睡前放下手机有用吗
    我睡前听音乐
    现在放不了音乐
    今晚雨声好大
    我要讲的故事很长
    昨天写了梦日记
    打开窗户听雨声
    白噪音是什么
    白噪音有用吗
    为什么深睡少
    深睡多少才正常
    心率多少算正常
    血氧低怎么办
    戒指丢了
    戒指好看吗
    手环硌手睡不着
    今晚做什么好呢
    今晚有点焦虑
    我昨晚梦到你了
    我做了个噩梦
    做梦是怎么回事
    你记得我叫什么吗
    你会放松吗
    放松不下来
    我想放松但是睡不着
    呼吸困难
    深呼吸没用
    身体扫描是什么
    冥想有用吗
    睡眠趋势是什么意思
    上周加班好累
    昨晚写报告写到两点
    记录睡眠有用吗
    帮我记一下昨晚的梦有用吗
    不想起床
    讲故事的人
    商城里有骗子
    买了个眼罩
    查了一下资料说喝茶影响睡眠
    咖啡是不是影响睡眠
    咖啡影响睡眠多久？
    报告老师
    明天要交周报了好烦
    体检报告怎么看
    他说，打开商城
    比如，打开商城
    “打开商城”是什么意思
    如果，放雨声
    然后放点雨声
    今天工作安排好多
    帮我打电话
    上班打卡迟到了
    我睡不着
    晚安
    你好
  `,
};

describe.each(Object.entries(spoken))("spoken for %s", (tool, list) => {
  it.each(list.trim().split(/\n\s*/))("%s", (sentence) => {
    expect(toolFor(sentence)).toBe(tool);
  });
});

it("reads the longest dictation at once", () => {
  const started = performance.now();
  for (const words of ["连接设备测", "查我的", "看报告", "放听来点", "能不能你先再", "“"]) {
    toolFor(words.repeat(2000 / words.length));
  }
  expect(performance.now() - started).toBeLessThan(200);
});
