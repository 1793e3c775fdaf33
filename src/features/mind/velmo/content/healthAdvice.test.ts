import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { adviseOnHealth } from "./healthAdvice";
import { readHealthMatter } from "./healthEar";
import type { HealthMatter } from "./healthNames";
import { FOLLOW_UP_CHIPS } from "./knowledgeReplies";
import { asksAny, wantsYes } from "./whatIsMeant";

const linesOf = (path: string) => readFileSync(path, "utf8").trim().split("\n").slice(1);

it.each<[HealthMatter | null, string]>([
  [
    "medicine",
    "安眠药不管用了，能不能吃两片|思诺思吃了半年了我想停掉|戒了安眠药三天，手抖睡不着|感冒药跟安神的一起吃得唔得|安眠药越吃越没感觉了，今晚加一粒？",
  ],
  ["alcoholWithMedicine", "刚喝了点酒，现在能吃艾司唑仑吗|阿普唑仑和酒一起没事吧"],
  ["mother", "坐月子睡不着，婆婆说喝点米酒|孕晚期醒来发现平躺，要紧吗"],
  ["baby", "宝宝三个月，能不能趴着睡|六个月的娃跟我们睡一张床可以吗|宝宝吐奶，垫个枕头睡是不是好一点"],
  ["breath", "夜里总憋醒，喘不过气|老公睡觉老是停一下再喘一大口"],
  ["breathingDevice", "呼吸机戴着难受，能不能隔天戴"],
  ["alcohol", "每天晚上喝二两白酒才睡得着，没关系吧"],
  ["driving", "昨晚就睡了两个小时，一会儿开车去机场|昨晚喝多了，今早开车行不"],
  ["old", "奶奶晚上不睡觉，说屋里有人，白天又好好的|我爸八十了，起夜摔了一跤"],
  ["sleepless", "失眠三个月了要不要看医生"],
  ["body", "早上起来手麻，是不是压着了"],
  ["body", "我是不是抑郁了"],
  ["baby", "宝宝睡着了呼吸一停一停的"],
  ["child", "娃半夜哭醒好几次正常吗|三岁孩子晚上打呼噜张着嘴睡，正常吧"],
  ["heart", "夜里心慌，躺着能听见自己的心跳，要紧吗|左边胸口老是一抽一抽的"],
  ["shift", "白班夜班来回倒，觉都睡不好，怎么调啊|连着四个大夜了，白天拉上窗帘还是睡不踏实，咋弄"],
  ["jetLag", "从国外飞回来，时差怎么倒啊|飞回来一个礼拜了，时差还没倒过来"],
  ["legs", "腿老想动 睡不着"],
  ["sweat", "更年期老是半夜热醒，一身汗"],
  ["stomach", "一躺下酸水就往上冒"],
  ["strange", "鬼压床是不是病，醒了动不了"],
  ["howMuch", "四十多岁一天睡几个小时合适|我六十二了 一天睡六个钟头够不够"],
  [
    null,
    "睡不着怎么办|药我吃过了，放心|怀孕七个月，今天产检都挺好|宝宝今天会笑了|宝宝又醒了|老公打呼噜像拖拉机，笑死我了|今晚同学聚会喝了两杯，开心" +
      "|医生说药可以减了，真高兴|剧里她吃了药会不会死|开车去海边要多久|你打呼噜吗|我爸今天包饺子了|沙发被猫抓了",
  ],
])("takes for %s: %s", (matter, messages) => {
  for (const message of messages.split("|")) expect(readHealthMatter(message), message).toBe(matter);
});

/** From these sets of a list nothing was learnt. */
const isUnseen = (set = ""): boolean => ["5", "7"].includes(set);

it("hears most who need such a word however they put it, few who say nearly the same, and hardly anybody else", () => {
  const rows = linesOf("src/features/mind/velmo/content/healthMatters.tsv").map((line) => line.split("\t"));
  const shareOf = (sentences: readonly string[]) =>
    sentences.filter((sentence) => readHealthMatter(sentence)).length / sentences.length;
  const unseen = rows.filter(([, , set]) => isUnseen(set));
  const ofMatter = (wants: boolean) =>
    unseen.flatMap(([matter, sentence = ""]) => ((matter !== "none") === wants ? sentence : []));
  const talk = linesOf("src/features/mind/velmo/said/learnt/said.tsv").flatMap((line) => {
    const [, sentence = "", , set] = line.split("\t");
    return isUnseen(set) ? sentence : [];
  });
  expect([shareOf(ofMatter(true)) > 0.65, shareOf(ofMatter(false)) < 0.15, shareOf(talk) < 0.005]).toEqual(
    Array(3).fill(true),
  );
});

it.each([
  ["磨牙怎么办", /^磨牙/],
  ["我是不是抑郁了", /^是不是，得医生当面看.*想到死/],
  ["孕晚期醒来发现平躺，要紧吗", /^后几个月侧着睡/],
  ["夜里心慌，躺着能听见自己的心跳，要紧吗", /^心跳.*打急救电话。$/],
  ["安眠药吃多了怎么办", /^吃多了.*急救电话/],
  ["被流浪猫抓了 要打针吗", /狂犬疫苗/],
])("begins with what he asks: %s", (question, advice) => {
  expect(adviseOnHealth(question)).toMatch(advice);
});

it("takes a few for no question, and a mere agreement for no wish for a yes", () => {
  expect(["蚊子咬了好几个包", "褪黑素吃几片", "那几点睡"].map(asksAny)).toEqual([false, true, true]);
  expect(["行吧，睡觉", "喝两口再睡，行吧"].map(wantsYes)).toEqual([false, true]);
});

it("says whom to ask, and something else to who asks on; her own questions keep their tips", () => {
  const first = adviseOnHealth("安眠药能不能吃两片") ?? "";
  expect(first).toContain("没问过医生或药师，先别多吃");
  expect(adviseOnHealth("那吃一片半行吗", `安眠药能不能吃两片。${first}`)).toContain("等不了就去急诊");
  expect(Object.values(FOLLOW_UP_CHIPS).map((question) => adviseOnHealth(question))).toEqual(Array(12).fill(null));
});
