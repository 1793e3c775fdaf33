/*
 * Holds the causes an experiment can test and the practice that goes with each. The keys of
 * HYPOTHESES make up HypothesisId, and that type in turn obliges PRESCRIPTIONS to have an entry
 * for every cause. Ids that arrive as plain strings go through isHypothesis before either table is
 * read.
 */
import type { HomeInsightAction } from "@/features/mind/insights/pipeline/dailyBundle";
import type { LabHypothesis, LabPrescription } from "../labTypes";

/**
 * The id must repeat the key it stands under: applyHypothesis stores this id and uses it to find
 * the prescription.
 */
const hypothesis = (id: string, label: string, description: string): LabHypothesis => ({ id, label, description });

/** What may keep somebody awake. */
export const HYPOTHESES = {
  rumination_shutdown: hypothesis("rumination_shutdown", "大脑没关机", "睡前还有一句话、一件事或一个念头在反复播放。"),
  body_downshift: hypothesis("body_downshift", "身体没降噪", "身体还处在偏兴奋状态，需要一个更慢的刹车。"),
  emotion_archive: hypothesis("emotion_archive", "情绪没落地", "白天的情绪还没被安放，夜里容易回来敲门。"),
  phone_boundary: hypothesis("phone_boundary", "手机刺激过强", "睡前信息太密，身体还没收到“要睡了”的信号。"),
  sound_masking: hypothesis("sound_masking", "环境声音干扰", "细碎声音让睡眠边缘变浅，需要稳定背景声。"),
  fixed_bedtime: hypothesis("fixed_bedtime", "入睡时间不稳", "身体时钟还没对齐，今晚先固定一个关灯锚点。"),
  wake_repair: hypothesis("wake_repair", "夜醒后处理方式不对", "醒来后越检查越清醒，今晚练一个不追问协议。"),
  dream_seed: hypothesis("dream_seed", "需要一个温柔入口", "没有足够数据时，先用意象帮身体建立入睡入口。"),
} as const;
/**
 * Follows from the table, so a cause added there is a valid id at once and fails to compile until
 * it has a prescription.
 */
export type HypothesisId = keyof typeof HYPOTHESES;

/**
 * Object.hasOwn looks at the table's own keys only; with the in operator an inherited name such as
 * toString would pass as a cause.
 */
export const isHypothesis = (id: string): id is HypothesisId => Object.hasOwn(HYPOTHESES, id);

/**
 * For practices that open the companion with a first sentence; those that lead to a tool, the
 * sound player or the monitor write their action out.
 */
const tell = (initialMessage: string): HomeInsightAction => ({ kind: "companion", initialMessage });

/**
 * Each checklist_3 practice brings its own checklistItems, and the others have none. The ids name
 * the practice and differ from the hypothesis ids, so they cannot be used to look up this table.
 */
const PRESCRIPTIONS: Readonly<Record<HypothesisId, LabPrescription>> = {
  rumination_shutdown: {
    id: "archive_breath_60s",
    title: "一句话封存 + 60 秒呼吸",
    actionLabel: "开始 60 秒呼吸",
    action: tell("帮我把睡前最吵的一句话放下"),
    homeworkKind: "breath_60s",
    introLines: ["今天最吵的那句话，先交给Velmo，再把气呼长一点。"],
  },
  emotion_archive: {
    id: "emotion_archive_breath",
    title: "情绪封存实验",
    actionLabel: "封存后开始呼吸",
    action: tell("我想把今天的情绪先放在门外"),
    homeworkKind: "breath_60s",
    introLines: ["今晚不解决它，只把它从床边挪开一点。"],
  },
  body_downshift: {
    id: "body_downshift_breath",
    title: "身体降噪实验",
    actionLabel: "开始身体降噪",
    action: { kind: "companion_tool", tool: "meditation" },
    homeworkKind: "breath_60s",
    introLines: ["不用使劲睡，把身体的音量拧小一格就行。"],
  },
  phone_boundary: {
    id: "phone_boundary_checklist",
    title: "手机结界实验",
    actionLabel: "我已设好手机边界",
    action: tell("睡前怎么跟手机分开？"),
    homeworkKind: "checklist_3",
    introLines: ["给手机画条线，线这边只有床，床只管睡觉。"],
    checklistItems: ["屏幕亮度调低", "把手机放到够不到的位置", "不再打开短视频/信息流"],
  },
  sound_masking: {
    id: "sound_masking_30s",
    title: "白噪音遮罩实验",
    actionLabel: "播放 30 秒助眠音",
    action: { kind: "sound_player" },
    homeworkKind: "play_sound_30s",
    introLines: ["屋里垫一层稳稳的声音，小动静就不用挨个去听了。"],
  },
  fixed_bedtime: {
    id: "fixed_bedtime_checklist",
    title: "关灯锚点实验",
    actionLabel: "确认今晚关灯锚点",
    action: { kind: "sleep_monitor" },
    homeworkKind: "checklist_3",
    introLines: ["今晚只定一个动作，到点就做它，屋子跟着进入夜里。"],
    checklistItems: ["设定今晚关灯时间", "提前 15 分钟停止输入信息", "打开睡眠监测或明早记录"],
  },
  wake_repair: {
    id: "wake_repair_protocol",
    title: "夜醒不追问协议",
    actionLabel: "记住夜醒协议",
    action: tell("夜里醒了，我该怎么办？"),
    homeworkKind: "checklist_3",
    introLines: ["夜里醒了，不查也不问，照这几条走一遍就行。"],
    checklistItems: ["不看时间", "不拿手机", "做 5 次慢呼吸"],
  },
  dream_seed: {
    id: "dream_seed_breath",
    title: "梦境种子实验",
    actionLabel: "种下梦种",
    action: tell("帮我种一个温柔的梦境种子"),
    homeworkKind: "breath_60s",
    introLines: ["数据不够也没关系，今晚先给身体留一扇好进的门。"],
  },
};

/**
 * An unknown id gets the dream seed practice, so there is always a prescription. This can matter
 * for an option stored with an experiment, whose id is typed as a plain string.
 */
export const prescriptionFor = (id: string): LabPrescription => PRESCRIPTIONS[isHypothesis(id) ? id : "dream_seed"];
