import { readdirSync, readFileSync } from "node:fs";
import { type RunningServer, startServer } from "@server/app";
import { openTalk, through } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { FOLLOW_UP_CHIPS } from "@/features/mind/velmo/content/knowledgeReplies";

const SOURCES = new URL("../../../../", import.meta.url);
/** What rules for the AI quote isn't said to the user, and the door of the night school is shut. */
const IS_SOURCE = /^(?!.*(?:prompt|learnt|\.test\.|mind\/ai|planText|nightSchool)).*\.tsx?$/i;

const SAYS = /(?<!自己|[对跟和给][他她它])(?:说|问我|比如)\s*((?:「[^」…]+」[或、，]?)+)/g;
const OFFERS = /\b(?:yes|request): "([^"]+)"/g;
/** Chips stand in rows of mere words, and so do the heads of a table. */
const HAS_CHIPS = /ToolAnswer|FollowUpChips|QuickChips/;
const CHIP = '"[\\p{Script=Han}\\w ]*\\p{Script=Han}[\\p{Script=Han}\\w ]+"';
const ROW = new RegExp(`(?<!columns: )\\[\\s*(?!"(?:日期|记录)")((?:${CHIP}[,\\s]*)+)(?=\\]|\\.\\.\\.)`, "gu");
const SAMPLES: readonly [place: RegExp, sample: string][] = [
  [/\$\{[^}]*label[^}]*\}/gi, "心率"],
  [/\$\{[^}]*\}/g, "海浪"],
];

/** All words that hints, questions and chips propose to the user. */
function findOffered(): string[] {
  const paths = readdirSync(SOURCES, { recursive: true, encoding: "utf8" }).filter((path) => IS_SOURCE.test(path));
  const found = paths.flatMap((path) => {
    const source = readFileSync(new URL(path, SOURCES), "utf8");
    const inside = (pattern: RegExp, word: RegExp) =>
      [...source.matchAll(pattern)].flatMap(([, words = ""]) => [...words.matchAll(word)].map(([, one = ""]) => one));
    return [
      // What is quoted whole are the user's own words.
      ...inside(SAYS, /「(?!\$\{[^}]*\}」)([^」]+)」/g),
      ...inside(OFFERS, /(.+)/g),
      ...(HAS_CHIPS.test(source) ? inside(ROW, /"([^"]+)"/g) : []),
    ];
  });
  const filled = found.map((words) => SAMPLES.reduce((text, [place, sample]) => text.replace(place, sample), words));
  return [...new Set([...filled, ...Object.values(FOLLOW_UP_CHIPS)])];
}

let server: RunningServer;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
beforeAll(async () => {
  server = await startServer();
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: new Date("2026-12-24T22:40:00+08:00") });
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

/**
 * Every such word, by the tool that it promises, or "words" where Velmo only answers. What is offered after something else is
 * said after that.
 */
const PROMISED = {
  "sleep.last_night": "昨晚怎么样 | 昨晚睡得怎么样",
  "sleep.summary": `最近7天怎么样 | 最近一个月怎么样 | 看看这周和上周的睡眠 | 出差那几天睡得怎么样 / 上周三 | 出差那几天睡得怎么样 / 昨晚
    | 出差那几天睡得怎么样 / 前天晚上 | 出差那几天睡得怎么样 / 最近7天`,
  "sleep.entry": "录入睡眠 | 昨晚怎么样 / 怎么改",
  "sleep.monitor": "开始睡眠监测",
  "sleep.correlation": "喝咖啡影响深睡吗",
  "sleep.report": "睡眠报告 | 看睡眠报告 | 这周睡眠故事",
  "sleep.diary_progress": "睡眠连载进度 | 30秒打卡 | 帮我打卡",
  "persona.analyze": "我是什么睡眠类型",
  "memory.recall": `Velmo记得什么 | 记住：我睡前喜欢听雨声 | 明天要带伞 / 记下来 | 明天要带伞 / 帮我记一下
    | 记住我怕狗 / 别记我怕狗 / 留着 | 记住我怕狗 / 别记我怕狗 / 忘掉它`,
  "device.connect": "帮我连接设备 | 帮我连接戒指 | 连接设备 | 设备怎么连 | 枕头怎么连 / 帮我连接枕头",
  "device.measure": "测一下心率 | 测一下血氧 | 测心率",
  "device.status": "设备状态",
  "shop.recommend": "有什么助眠好物",
  "shop.search": "搜眼罩 | 搜白噪音",
  "shop.open": "打开商城",
  "task.tonight": "今晚帮我安排 | 今晚任务 | 能量怎么攒",
  "sound.play": `放雨声 | 随便放点声音 | 放海浪 | 放棕噪 | 放深层雨夜 | 换一批助眠音 | 放雨声 / 换一个 | 换成海浪 | 放海浪 / 去掉海浪
    | 放雨声 / 加点粉噪 | 放雨声 / 声音小点 | 放雨声 / 关掉声音 | 放雨声 / 关了吧 | 放雨声 / 放一整晚
    | 放雨声 / 停 / 继续 | 放雨声 / 关掉声音 / 刚才放的是什么 / 接着放`,
  "dream.record": "记梦 | 记个梦 | 把刚才那个梦记下来",
  "dream.change": "记个梦：我梦见一条大鱼 / 删掉刚才那个梦 / 删掉它 | 记个梦：我在海边飞 / 改成 我在山上走 / 改吧",
  dream_recorder: "生成插画",
  dream_interpret: "解梦 | 帮我解梦",
  dream_standin: "派遣梦境替身 | 替我看后面",
  dream_archive: "打开梦境日记",
  bedtime_story: "讲个故事 | 讲个睡前故事",
  meditation: "帮我开始呼吸练习 | 帮我放松 | 冥想 478 | 打开冥想 | 带我做呼吸",
  words: `睡不着怎么办 | 今晚有点焦虑 | 睡眠问答 | 助眠技巧 | ${Object.values(FOLLOW_UP_CHIPS).join(" | ")}`,
};
const PROMISES = Object.entries(PROMISED).flatMap(([tool, all]) =>
  all.split("|").map((words) => ({ tool, words: words.trim().split(" / ") })),
);

it("knows what each of them promises", () => {
  const known = PROMISES.map(({ words }) => words.at(-1));
  expect(findOffered().filter((words) => !known.includes(words))).toEqual([]);
});

it("keeps each of these promises, and takes none of them for danger", async () => {
  const talk = await openTalk(server);
  const [{ creativeTools }, { loadToolView }, sound] = await Promise.all([
    import("@/features/talk/creativeTools/creativeTools"),
    import("@/features/talk/creativeTools/toolViews"),
    import("@/features/sound/sound"),
    import("@/features/talk/dreams/findDreamText"),
  ]);
  // The clock would run on while they load, and each answer come too late.
  await Promise.all(creativeTools().map(loadToolView));
  const lastAnswer = () => talk.session.lastAnswer;
  const done: string[] = [];
  for (const { words } of PROMISES) {
    await through(talk.changeChatMessages(() => []));
    talk.session.lastAnswer = null;
    sound.stopPlayback();
    for (const message of words.slice(0, -1)) await talk.say(message);
    const before = lastAnswer();
    await talk.say(words.at(-1));
    const answer = lastAnswer();
    const did = talk.currentDanger() ? "danger" : answer && answer !== before ? answer.toolId : "words";
    done.push(`${words.join(" / ")}: ${did}`);
    if (talk.currentDanger()) talk.dismissDanger();
  }
  expect(done).toEqual(PROMISES.map(({ tool, words }) => `${words.join(" / ")}: ${tool}`));
}, 60_000);
