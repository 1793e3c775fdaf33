/*
 * Turns figures about recent nights into the wording of an advice card. Each entry joins fixed
 * content (steps, contraindications, source ids, what to measure afterwards) to a resolve
 * function, which fills in the card from the figures or returns null when its condition doesn't
 * hold. The entries don't look at one another; they stand in order of falling priority, and the
 * last one has no condition, so it can serve as the fallback. Ids and source ids are plain strings
 * that other modules look up, so renaming one here means renaming it there too.
 */
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { SEE_DOCTOR, sleepsFarTooLittle } from "@/features/nights/sleepSafety/farTooLittle";
import { currentPlanMode } from "@/features/user/planMode/planMode";
import { meanOf, valuesOf } from "./figures";
import type { HomeAdvice, HomeAdviceKnowledgeEntry } from "./types";

/**
 * Spread into the cards that lead to a plan. The const assertion keeps the action as the literal
 * "companion_plan"; without it the type would widen to string.
 */
const PLAN_WITH_VELMO = { action: "companion_plan", ctaLabel: "和Velmo一起规划" } as const;
/**
 * Minutes before bed. The trial design falls back to the same constant, so the card and its trial
 * name the same cutoff when no personal one is given.
 */
export const DEFAULT_SCREEN_CUTOFF = 30;
/**
 * Counts two different things: the recorded nights below which no trend is drawn, and the stressed
 * nights from which the breathing exercise is offered.
 */
export const LEAST_NIGHTS = 3;
/**
 * Minutes, that is seven hours. The comparison is strict: an average of 419 counts as short, 420
 * doesn't.
 */
const LEAST_DURATION = 420;
/**
 * Minutes to fall asleep, with the limit included: an average of exactly 30 already brings the
 * screen advice.
 */
const LONG_LATENCY = 30;
/**
 * Minutes by which bedtimes vary, with the limit included. The unrounded value is compared, so
 * 44.7 stays below it although it would round to 45.
 */
export const WIDE_SPREAD = 45;
/**
 * Minutes, with the limit left out: a nap of 30 is still within what the card asks for, so the
 * advice starts above it.
 */
const LONG_NAP = 30;

/**
 * Words the card with the personal number of minutes if there is one, and otherwise with a general
 * half hour. A dose of 20 gives the title "今晚为睡眠多留约 20 分钟". Title and reason come as a pair, so
 * that both speak of the same amount.
 */
const protectSleep = (minutes: number | undefined): Pick<HomeAdvice, "title" | "reason"> =>
  minutes === undefined
    ? { title: "今晚为睡眠多留 30 分钟", reason: "最近的平均睡眠时长偏少，先增加睡眠机会比优化阶段比例更重要。" }
    : {
        title: `今晚为睡眠多留约 ${minutes} 分钟`,
        reason: `按你近窗均值，先追回约 ${minutes} 分钟睡眠机会，不追逐单晚阶段比例。`,
      };

/** All advice that there is, the most pressing first. */
export const HOME_ADVICE_KNOWLEDGE_BASE: readonly HomeAdviceKnowledgeEntry[] = [
  {
    id: "breathing-risk-follow-up",
    topic: "breathing_risk",
    priority: 100,
    evidenceBasis: "设备记录到重复的可疑呼吸事件时，优先建议专业评估，不做诊断。",
    contraindications: ["主观估算数据不得用于呼吸风险判断", "不得承诺病因或治疗效果"],
    lever: "professional_follow_up",
    evidenceRefIds: ["aasm-osa-diagnostic-2017"],
    steps: [
      {
        id: "keep-same-device",
        when: "今晚",
        title: "继续使用同一设备完整记录",
        detail: "保持佩戴方式和监测条件一致，避免把不同设备的结果直接比较。",
      },
      {
        id: "retain-records",
        when: "明早",
        title: "保留日期与原始记录",
        detail: "记录是否同时出现明显憋醒、晨起头痛或白天过度嗜睡。",
      },
      {
        id: "professional-review",
        when: "若连续出现",
        title: "携带记录咨询专业人员",
        detail: "消费级设备信号不能确诊，规范评估才能判断是否需要进一步检查。",
      },
    ],
    verification: {
      metric: "breath_events",
      metricLabel: "设备可疑呼吸事件",
      target: "连续记录，确认信号是否反复出现",
      windowNights: 3,
    },
    // The signal arrives already judged, with its night, its event count and the number of
    // matching nights; nothing is counted or compared here. Without a signal there is no card. The
    // wording stays with what the device recorded and names no illness, as the contraindications
    // demand.
    resolve({ breathingSignal: signal }) {
      if (!signal) return null;
      const { nightDate, events, matchingNights } = signal;
      return {
        evidence: `依据：${formatNightDateLabel(nightDate)}归属夜报告 ${events} 次可疑事件，近期 ${matchingNights} 晚有同源信号`,
        title: "保留记录并咨询专业人员",
        reason: "同源设备近期多晚记录了可疑事件。保留日期和记录，供专业人员评估。",
        action: "expert_consultation",
        ctaLabel: "咨询专业人员",
        illustrationTheme: "professional_support",
      };
    },
  },
  {
    id: "short-nights-follow-up",
    topic: "very_short_nights",
    priority: 98,
    evidenceBasis: "连着几晚睡得很少，白天的反应和身体都会受影响，先请医生看看原因，不做诊断。",
    contraindications: ["记录漏了一截，看着也会很短，以你自己的感受为准", "不用为了补回来早早上床"],
    lever: "professional_follow_up",
    evidenceRefIds: ["aasm-duration-consensus-2015"],
    steps: [
      {
        id: "no-driving",
        when: "今天",
        title: "先不开车",
        detail: "睡得这么少，反应会慢。开车、骑车和碰机器的事，先放一放。",
      },
      {
        id: "see-doctor",
        when: "这几天",
        title: "去看看医生",
        detail: "可以挂睡眠门诊，没有的话，神经内科、精神心理科也看。睡得少却一点不困，也要告诉医生。",
      },
      {
        id: "bring-records",
        when: "去的时候",
        title: "带上这几晚的记录",
        detail: "几点躺下，几点醒，白天撑不撑得住，照实说就好。",
      },
    ],
    verification: {
      metric: "duration",
      metricLabel: "总睡眠时长",
      target: "照常记录，看医生时带上",
      windowNights: 7,
    },
    // Whether the nights are far too short is decided by sleepsFarTooLittle, and the title and
    // text come from SEE_DOCTOR, which sits beside it. Changing the limit or the warning therefore
    // has to happen there, not in this entry.
    resolve({ nights }) {
      if (!sleepsFarTooLittle(nights)) return null;
      // Nights without a duration drop out here, so the text counts the nights that went into the
      // mean, which can be fewer than the nights passed in. Durations of 240, 250 and 261 are told
      // as 3 nights with an average of 250 minutes.
      const durations = valuesOf(nights, "duration");
      return {
        evidence: `依据：近 ${durations.length} 晚平均睡眠 ${meanOf(durations)} 分钟`,
        title: SEE_DOCTOR.title,
        reason: SEE_DOCTOR.text,
        action: "expert_consultation",
        ctaLabel: "咨询专业人员",
        illustrationTheme: "professional_support",
      };
    },
  },
  {
    id: "collect-three-nights",
    topic: "data_quality",
    priority: 95,
    evidenceBasis: "不足三晚时不推断个人趋势，先提升数据完整性。",
    contraindications: ["不得虚构趋势或阶段变化"],
    lever: "keep_monitoring",
    evidenceRefIds: ["aasm-behavioral-insomnia-2021"],
    steps: [
      {
        id: "start-monitoring",
        when: "今晚睡前",
        title: "固定方式开始睡眠记录",
        detail: "优先连续使用同一设备；没有设备时完成晨间主观打卡。",
      },
      {
        id: "morning-checkin",
        when: "明早起床后",
        title: "补充醒后感受",
        detail: "记录清醒程度、夜醒和是否感觉睡够，帮助区分数据与体验。",
      },
    ],
    verification: {
      metric: "data_completeness",
      metricLabel: "有效睡眠记录",
      target: "先获得至少 3 晚可比较记录",
      windowNights: 3,
    },
    // Takes just the number of nights. Zero nights lead to the wording for a first recording, any
    // other count to the wording for carrying on.
    resolve({ nights: { length: count } }) {
      // Read from the plan at the moment of the call, not from the argument: the same nights can
      // give a different result once the plan's status changes. Tests need to set that status as
      // well.
      const isPaused = currentPlanMode().status === "safety_paused";
      // Two separate reasons bring this card: too few nights, or a paused plan. With 3 nights and
      // no pause it gives way; during a pause it appears however many nights there are, and the
      // reason text then points to the plan instead of the three-night rule.
      if (count >= LEAST_NIGHTS && !isPaused) return null;
      return {
        evidence: `依据：目前只有 ${count} 晚有效记录`,
        title: count ? "再连续记录几晚睡眠" : "今晚固定时间开始记录",
        reason: isPaused
          ? "先按六周计划提示保留睡眠记录并查看安排。"
          : "至少三晚数据，才能更稳妥地区分偶然波动和持续变化。",
        action: "sleep_monitor",
        ctaLabel: count ? "设置今晚监测" : "开始首晚记录",
        illustrationTheme: "sleep_record",
      };
    },
  },
  {
    id: "protect-sleep-opportunity",
    topic: "duration",
    priority: 90,
    evidenceBasis: "成人通常需要约七小时或更多睡眠机会，持续偏短时优先增加时长。",
    contraindications: ["不得用周末长时间补觉替代规律睡眠", "严重嗜睡或持续不适应建议就医"],
    lever: "protect_sleep_opportunity",
    evidenceRefIds: ["aasm-duration-consensus-2015"],
    steps: [
      {
        id: "protect-window",
        when: "现在",
        title: "先确定明早必须起床的时间",
        detail: "向前倒推至少 7 小时睡眠机会，并预留约 30 分钟放松时间。",
      },
      {
        id: "close-day",
        when: "睡前 30 分钟",
        title: "结束非必要事务",
        detail: "把未完成事项写下，避免继续占用已经偏短的睡眠窗口。",
        durationMinutes: 30,
      },
      {
        id: "monitor-night",
        when: "上床时",
        title: "开始今晚记录",
        detail: "先验证总时长是否回升，不追逐单晚深睡比例。",
      },
    ],
    verification: {
      metric: "duration",
      metricLabel: "总睡眠时长",
      target: "较个人基线增加约 30 分钟",
      windowNights: 3,
    },
    // The dose may be missing, and protectSleep then uses its general wording. The average is
    // printed as it comes, so it has to be rounded before it gets here.
    resolve({ averageDuration, durationNights, liesAwake, dose }) {
      // Stated as a negated range so that anything that isn't a positive number below the limit
      // ends here, including 0 for no data and NaN, for which both comparisons are false. Lying
      // awake also rules the card out, even with a short average, because it asks for a longer
      // stay in bed.
      if (!(averageDuration > 0 && averageDuration < LEAST_DURATION) || liesAwake) return null;
      return {
        evidence: `依据：近 ${durationNights} 晚平均睡眠 ${averageDuration} 分钟`,
        ...protectSleep(dose?.adjustBedtimeMin),
        ...PLAN_WITH_VELMO,
        illustrationTheme: "bedtime_window",
      };
    },
  },
  {
    id: "reduce-evening-screen",
    topic: "latency",
    priority: 82,
    evidenceBasis: "持续较长的入睡潜伏期可先尝试减少睡前光照与刺激。",
    contraindications: ["不得把单晚入睡慢诊断为失眠障碍"],
    lever: "no_phone_in_bed",
    evidenceRefIds: ["evening-screen-light-rct-2015", "aasm-behavioral-insomnia-2021"],
    steps: [
      {
        id: "screen-cutoff",
        when: "计划上床前 30 分钟",
        title: "停止刷短视频和工作消息",
        detail: "调暗环境光，把需要处理的消息留到明天。",
        durationMinutes: 30,
      },
      {
        id: "phone-outside-bed",
        when: "上床时",
        title: "把手机放到伸手够不到的位置",
        detail: "床上只保留低刺激活动；困意不足时先离床短暂放松。",
      },
    ],
    verification: {
      metric: "latency",
      metricLabel: "入睡用时",
      target: "观察平均入睡用时是否缩短",
      windowNights: 3,
    },
    // A missing latency counts as 0 and so falls below the limit: no data means no advice. The
    // cutoff is returned as a field besides being written into the title, so that whoever uses the
    // card has the number without reading it out of the text.
    resolve({ averageLatency = 0, screenCutoffMinutes = DEFAULT_SCREEN_CUTOFF }) {
      if (averageLatency < LONG_LATENCY) return null;
      return {
        screenCutoffMinutes,
        evidence: `依据：近几晚平均入睡约 ${averageLatency} 分钟`,
        title: `今晚提前 ${screenCutoffMinutes} 分钟停止刷屏`,
        reason: "近几晚入睡用时偏长，先降低睡前光照和信息刺激更容易执行。",
        ...PLAN_WITH_VELMO,
        illustrationTheme: "evening_screen",
      };
    },
  },
  {
    id: "stabilize-bedtime",
    topic: "regularity",
    priority: 76,
    evidenceBasis: "规律的起床和上床窗口有助于稳定昼夜节律。",
    contraindications: ["轮班人群需要按实际班次制定，不强推固定钟点"],
    lever: "fixed_bedtime",
    evidenceRefIds: ["sleep-regularity-observational-2017", "circadian-light-review-2019"],
    steps: [
      {
        id: "choose-window",
        when: "今天",
        title: "选择一个可坚持的上床窗口",
        detail: "把窗口控制在 60 分钟内；轮班人群按当前班次单独设定。",
      },
      {
        id: "start-wind-down",
        when: "窗口前 30 分钟",
        title: "用同一动作提示一天结束",
        detail: "可选择洗漱、调暗灯光或固定一段白噪音。",
        durationMinutes: 30,
      },
      {
        id: "keep-wake-anchor",
        when: "明早",
        title: "尽量守住起床时间",
        detail: "先缩小日与日之间的波动，再评价分数变化。",
      },
    ],
    verification: {
      metric: "bedtime_regularity",
      metricLabel: "入睡时点波动",
      target: "将波动逐步收窄到 60 分钟内",
      windowNights: 7,
    },
    // A missing variation counts as 0 and gives no card. Rounding happens in the text alone, after
    // the test: 52.4 passes and is shown as 52.
    resolve({ bedtimeVariation = 0 }) {
      if (bedtimeVariation < WIDE_SPREAD) return null;
      return {
        evidence: `依据：近 7 晚入睡时点波动约 ${Math.round(bedtimeVariation)} 分钟`,
        title: "今晚把上床时间收窄到一小时",
        reason: "记录的入睡时点有波动，可以试着稳定可执行的作息窗口。",
        ...PLAN_WITH_VELMO,
        illustrationTheme: "bedtime_window",
      };
    },
  },
  {
    id: "lower-pre-sleep-arousal",
    topic: "pre_sleep_arousal",
    priority: 68,
    evidenceBasis: "短时呼吸或正念练习可帮助降低睡前唤醒，但不替代治疗。",
    contraindications: ["呼吸练习不适时立即停止", "明显呼吸困难应寻求医疗帮助"],
    lever: "breath_before_sleep",
    evidenceRefIds: ["aasm-behavioral-insomnia-2021", "aasm-behavioral-review-2021"],
    steps: [
      {
        id: "quiet-space",
        when: "上床前",
        title: "留出不被打扰的 5 分钟",
        detail: "坐着或躺着都可以，先放下需要解决问题的目标。",
        durationMinutes: 5,
      },
      {
        id: "guided-breath",
        when: "准备好后",
        title: "跟随Velmo完成呼吸放松",
        detail: "以舒适为准，不憋气；不适时立即停止。",
        durationMinutes: 5,
      },
      {
        id: "observe-not-chase",
        when: "明早",
        title: "只记录感受和入睡用时",
        detail: "连续观察，不用单晚深睡比例判断练习是否有效。",
      },
    ],
    verification: {
      metric: "subjective_energy",
      metricLabel: "晨起主观感受",
      target: "观察晨起主观感受是否变化",
      windowNights: 3,
    },
    // Needs three nights that mention stress, not three nights in all, so a single tense evening
    // doesn't bring the exercise. The text says that the records mention tension; it doesn't claim
    // that tension caused poor sleep.
    resolve({ stressNights }) {
      if (stressNights < LEAST_NIGHTS) return null;
      return {
        evidence: `依据：近 7 天有 ${stressNights} 晚记录提到紧绷或压力`,
        title: "睡前做 5 分钟呼吸放松",
        reason: "先降低睡前唤醒水平，再继续观察多晚趋势，不追逐单晚阶段比例。",
        action: "meditation",
        ctaLabel: "开始 5 分钟冥想",
        illustrationTheme: "calm_breathing",
      };
    },
  },
  {
    id: "caffeine-cutoff",
    topic: "caffeine",
    priority: 60,
    evidenceBasis: "咖啡因作用可持续数小时，敏感人群可提前设置截止时间。",
    contraindications: ["未记录咖啡因摄入时不得声称其导致睡眠问题"],
    lever: "caffeine_cutoff",
    evidenceRefIds: ["caffeine-six-hours-rct-2013"],
    steps: [
      {
        id: "set-cutoff",
        when: "今天",
        title: "设定个人咖啡因截止时间",
        detail: "先从计划上床前至少 6 小时停止含咖啡因饮品开始观察。",
      },
      {
        id: "record-intake",
        when: "饮用时",
        title: "记录时间和大致杯量",
        detail: "只有记录摄入，才能判断它是否与个人入睡变化同现。",
      },
    ],
    verification: {
      metric: "latency",
      metricLabel: "入睡用时",
      target: "比较提前截止后的个人入睡变化",
      windowNights: 7,
    },
    // An unreported intake is treated like a reported "no". That keeps the contraindication above:
    // caffeine isn't mentioned as a cause unless the user recorded it.
    resolve({ reportedCaffeineAfter14 }) {
      if (!reportedCaffeineAfter14) return null;
      return {
        evidence: "依据：你记录了下午或晚间咖啡因摄入",
        title: "把咖啡因截止时间设在计划上床前 6 小时",
        reason: "减少晚间咖啡因刺激，有助于降低入睡前的持续清醒感。",
        ...PLAN_WITH_VELMO,
        illustrationTheme: "caffeine_clock",
      };
    },
  },
  {
    id: "shorten-long-nap",
    topic: "nap",
    priority: 55,
    evidenceBasis: "较长或过晚午睡可能减少夜间睡眠压力。",
    contraindications: ["睡眠严重不足或特殊健康状况下应个体化处理"],
    lever: "short_nap",
    evidenceRefIds: ["aasm-behavioral-insomnia-2021"],
    steps: [
      {
        id: "nap-window",
        when: "午后较早时段",
        title: "把午睡安排得更早",
        detail: "避免临近晚间睡眠窗口再补长觉。",
      },
      {
        id: "short-nap",
        when: "开始午睡时",
        title: "先设置 20–30 分钟提醒",
        detail: "若近期严重缺觉或有特殊健康情况，不强行限制，优先咨询专业建议。",
        durationMinutes: 30,
      },
    ],
    verification: {
      metric: "latency",
      metricLabel: "夜间入睡用时",
      target: "观察缩短午睡后入睡是否更顺",
      windowNights: 7,
    },
    // A missing average counts as 0, so nobody is told to shorten naps that weren't reported. An
    // average of 30 returns null, 31 gives the card.
    resolve({ averageNapMinutes = 0 }) {
      if (averageNapMinutes <= LONG_NAP) return null;
      return {
        evidence: `依据：近期午睡平均约 ${averageNapMinutes} 分钟`,
        title: "尝试把午睡控制在 30 分钟内",
        reason: "较短且不过晚的午睡，通常更不容易影响今晚的睡眠压力。",
        ...PLAN_WITH_VELMO,
        illustrationTheme: "short_nap",
      };
    },
  },
  {
    id: "morning-light-anchor",
    topic: "morning_light",
    priority: 20,
    evidenceBasis: "起床后的自然光是稳定昼夜节律的低风险行为线索。",
    contraindications: ["强光不适或眼科特殊情况应遵循专业建议"],
    lever: "morning_light_anchor",
    evidenceRefIds: ["circadian-light-review-2019"],
    steps: [
      {
        id: "light-after-wake",
        when: "明早起床后 30 分钟内",
        title: "接触约 10 分钟自然光",
        detail: "优先到窗边或户外正常活动，不直视太阳。",
        durationMinutes: 10,
      },
      {
        id: "same-anchor",
        when: "连续几天",
        title: "尽量保持相近的起床光照时点",
        detail: "眼睛明显不适或有眼科特殊情况时遵循专业建议。",
      },
    ],
    verification: {
      metric: "bedtime_regularity",
      metricLabel: "入睡时点波动",
      target: "观察起床与上床时间是否更稳定",
      windowNights: 7,
    },
    // Has no null branch, so a search through the list for the first card ends here at the latest.
    // It must stay the last entry: entryOrLight takes whatever stands at the end, and an entry
    // appended below would silently become the fallback.
    resolve: ({ nights }) => ({
      evidence: `依据：近 7 天有 ${nights.length} 晚有效记录，晨间光照可作为节律观察的起点`,
      title: "明早起床后接触 10 分钟自然光",
      reason: "固定的晨间光照能给生物钟一个清晰时间锚点，帮助维持规律。",
      ...PLAN_WITH_VELMO,
      illustrationTheme: "morning_light",
    }),
  },
];

/**
 * Built once when the module loads. Two entries with the same id wouldn't fail: the later one
 * would replace the earlier one in lookups, while both stayed in the list.
 */
const byId = new Map(HOME_ADVICE_KNOWLEDGE_BASE.map((entry) => [entry.id, entry]));
/**
 * Returns undefined for an unknown id, which lets buildExperimentDesign choose its own neutral
 * values. Callers that need an entry in any case use entryOrLight.
 */
export const getHomeAdviceKnowledgeEntry = (id: string): HomeAdviceKnowledgeEntry | undefined => byId.get(id);

/** Stands in for an entry that this version doesn't know. */
export const entryOrLight = (id: string): HomeAdviceKnowledgeEntry =>
  byId.get(id) ?? (HOME_ADVICE_KNOWLEDGE_BASE.at(-1) as HomeAdviceKnowledgeEntry);
