import { bedtimeMinute, clockText, wakeMinute } from "@/features/mind/insights/advice/figures";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import { getActiveCapabilities, getDevice } from "@/features/nights/deviceCore/live/deviceView";
import { measuredLabels } from "@/features/nights/deviceKit/sensorCards";
import { isSleepTold } from "@/features/nights/sleep/deviceRingSleep";
import { getLastNight } from "@/features/nights/sleep/lastNight";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { AgentTool, GoesOn, ToolAnswer } from "../agentTypes";
import { bare, whole } from "../requests/phrases";

const DEVICE = "(?:我的?|这个?|那个?|新买?的?)*(?:智能)?(?:戒指|指环|手环|手链|项链|设备)";
const SEEN = "在设备页点「同步数据」，再来看看。";

function tellPressure(): string {
  const can = getActiveCapabilities();
  if (can.includes(DeviceCapability.BLOOD_PRESSURE)) return "能。在设备页里量，量的时候别动。";
  const others = measuredLabels(can).join("、");
  if (others) return `${getDevice().name}量不了血压，能看${others}。`;
  return "戒指量不了血压。有的手环能，连上以后在设备页里看得到。";
}

function tellLatest(): string {
  const night = getLastNight();
  if (!night || !isSleepTold(night.nightDate)) return `还没有同步过来。${SEEN}`;
  const [from, to] = [bedtimeMinute(night), wakeMinute(night)];
  if (from === null || to === null) return "最近一晚的已经同步过来了。";
  return `同步过来的最近一觉，是${clockText(from)}到${clockText(to)}。要是还少一觉，${SEEN}`;
}

/** What people ask of their devices, and what the app knows of it. What nobody told the app is left to the maker's words. */
const FACTS: readonly (readonly [asked: string, answer: () => string])[] = [
  [
    `${DEVICE}(?:要是|如果)?没电(?:了|的时候|的话)?(?:是不是|还|就)*(?:能|会)?(?:不|不能|不会)?(?:记录?|测)(?:了|吗|么|不)*`,
    () => "没电那会儿就记不了。充好戴上，从那时起接着记。",
  ],
  [`${DEVICE}(?:也|还)?(?:能不能|可以|能|会)?[测量](?:一下)?血压[吗么不]?`, tellPressure],
  [`(?:能不能|可以|能|会)?[测量](?:一下)?血压[吗么]\\s*${DEVICE}`, tellPressure],
  [
    `${DEVICE}(?:能|可以|会|怕)*(?:不能)?(?:防水|沾水|碰水|进水|水)[吗么不]?|${DEVICE}(?:戴着)?(?:能|可以)(?:戴着)?(?:洗澡|洗手|游泳)[吗么]?|(?:洗澡|洗手|游泳)(?:的?时候?)?(?:要不要|要|用|得)?摘${DEVICE}[吗么]?`,
    () => "防不防水我不知道，每一款不一样，说明书上有。没看到之前，碰水先摘下来。",
  ],
  [
    `${DEVICE}充(?:一次)?电?(?:要|得|需要)?(?:充)?(?:多久|多长时间|几个小时)`,
    () => "充多久我不知道，每一款不一样，说明书上有。连上以后，问我还有多少电就行。",
  ],
  [
    `(?:刚才?|刚刚|今天|昨[晚天]|这一觉|那一觉|白天|睡的)*${DEVICE}记(?:录)?(?:下来|下|上|到)?了(?:吗|么|没有?)`,
    tellLatest,
  ],
  [
    `${DEVICE}(?:会不会|能不能|会|能|还)*记(?:录)?(?:得到|下来)?[吗么不]`,
    () => "戴着睡，它就记。白天的小睡不单独算一晚，早上打卡会问「昨天午睡」，答在那里就好。",
  ],
  [
    `没有?戴?${DEVICE}(?:的话)?(?:也|还)?(?:能不能|可以|能|会)记(?:录)?(?:睡眠|睡觉)?[吗么不]?`,
    () => "能。打开睡眠监测，手机放在枕边就行。早上打个卡也算一晚。",
  ],
  [
    `${DEVICE}(?:到了|到货了|来了)?(?:应该|该|要|得)?(?:怎么|咋)戴|${DEVICE}?戴(?:在)?哪[个根]?手?指头?(?:上|好)?`,
    () => "戴哪根手指，按说明书来，贴着皮肤、不晃就行。充好电，在设备页连上手机，晚上戴着睡，早上同步。",
  ],
  [
    `戴着${DEVICE}(?:怎么|咋)(?:说|还)?没连上?`,
    () => "戴着它就在记，昨晚的数是后来同步给手机的。现在要看，得先连上手机：靠近一点，打开蓝牙。",
  ],
];
const KNOWN = FACTS.map(([asked, answer]) => ({ asked: whole(asked), answer }));

function findFact(message: string) {
  const words = bare(message);
  return KNOWN.find(({ asked }) => asked.test(words));
}

/** The answer to a question about devices that no scan and no measuring answers. */
export async function tellDeviceFact(message = ""): Promise<ToolAnswer | null> {
  const known = findFact(message);
  if (!known) return null;
  await loadSleepNights();
  return { summary: known.answer(), payload: { kind: "action", action: "device_fact" } };
}

const WEARS =
  /^(?:我)?(?:戴着|戴了)(?:呢|的)?(?:昨[晚天](?:上)?还有数(?:据)?呢?)?(?:(?:怎么|咋)(?:说|还)?没连上?)?$|^(?:怎么|咋)(?:说|还)?没连上?$/;

/** What is said to a device that was just looked for or measured with. */
export const goesOnFromDevice: GoesOn = (message, { payload }) => {
  const words = bare(message);
  if (WEARS.test(words)) return "戴着戒指怎么没连上";
  if (/^(?:现在)?连上了[吗没]$/.test(words)) return "戒指连上了吗";
  const [, metric] = /^那?(血氧|心率|心跳)$/.exec(words) ?? [];
  return metric && payload?.kind === "text" ? `测一下${metric}` : null;
};

export const deviceFactTool: AgentTool = {
  id: "device.fact",
  request: { finds: (text) => findFact(text) !== undefined, plainly: whole(...FACTS.map(([asked]) => asked)) },
  wording: "exact",
  goesOn: goesOnFromDevice,
  run: async ({ text }) => (await tellDeviceFact(text)) as ToolAnswer,
};
