/*
 * Holds the literature that the advice refers to and gives each source its link. The records are
 * written without a url; when the module loads, one is built from the article id or the DOI, and
 * the finished records are filed by id. Advice entries carry lists of these ids, which
 * getHomeAdviceEvidence turns into records for display. Since the links are built at load, a later
 * change to the base addresses has no effect on them.
 */
import type { HomeAdviceEvidence } from "./types";

/**
 * Expo puts EXPO_PUBLIC_ variables into the bundle at build time, and does so where the name is
 * written out in full after process.env; a computed key or destructuring would not be replaced.
 * The base has no slash at its end, because the slash is added when the link is put together.
 */
const DOI_BASE_URL = process.env.EXPO_PUBLIC_DOI_BASE_URL ?? "https://doi.org";
/**
 * Used just for sources that have an articleId. As with the other base, an override must not end
 * with a slash.
 */
const LITERATURE_BASE_URL = process.env.EXPO_PUBLIC_LITERATURE_BASE_URL ?? "https://pubmed.ncbi.nlm.nih.gov";

const AASM = "American Academy of Sleep Medicine";
const JCSM = "Journal of Clinical Sleep Medicine";

/**
 * Leaving url out of the type keeps links from being written by hand beside the DOI they should
 * follow from. The articleId is an optional input for the link and doesn't appear in the finished
 * record. An id must match the evidenceRefIds of the advice entries letter for letter, as a
 * reference that matches nothing vanishes from the list without an error.
 */
const SOURCES: readonly (Omit<HomeAdviceEvidence, "url"> & { articleId?: string })[] = [
  {
    id: "aasm-duration-consensus-2015",
    title: "Recommended Amount of Sleep for a Healthy Adult: A Joint Consensus Recommendation",
    organization: `${AASM} / Sleep Research Society`,
    publication: "Sleep",
    year: 2015,
    evidenceType: "consensus",
    strength: "consensus",
    doi: "10.5665/sleep.4716",
    population: "18–60 岁健康成人",
    takeaway: "成人通常应规律获得每晚 7 小时或更多睡眠。",
    limitation: "个体需要量存在差异，时长不能单独判断睡眠障碍。",
  },
  {
    id: "aasm-behavioral-insomnia-2021",
    title: "Behavioral and Psychological Treatments for Chronic Insomnia Disorder in Adults",
    organization: AASM,
    publication: JCSM,
    year: 2021,
    evidenceType: "clinical_guideline",
    strength: "strong",
    doi: "10.5664/jcsm.8986",
    articleId: "33164742",
    population: "慢性失眠障碍成人",
    takeaway: "多组分 CBT-I 是一线治疗；刺激控制、睡眠限制和放松为条件性推荐。",
    limitation: "睡眠卫生教育不应作为慢性失眠的单一治疗。",
  },
  {
    id: "aasm-behavioral-review-2021",
    title:
      "Behavioral and Psychological Treatments for Chronic Insomnia Disorder in Adults: Systematic Review, Meta-analysis, and GRADE Assessment",
    organization: AASM,
    publication: JCSM,
    year: 2021,
    evidenceType: "systematic_review",
    strength: "supportive",
    doi: "10.5664/jcsm.8988",
    population: "慢性失眠障碍成人",
    takeaway: "系统评价支持结构化行为与心理干预，并同时评估获益、风险和可执行性。",
    limitation: "不等同于针对某位用户的诊断或个体治疗方案。",
  },
  {
    id: "aasm-osa-diagnostic-2017",
    title: "Clinical Practice Guideline for Diagnostic Testing for Adult Obstructive Sleep Apnea",
    organization: AASM,
    publication: JCSM,
    year: 2017,
    evidenceType: "clinical_guideline",
    strength: "strong",
    doi: "10.5664/jcsm.6506",
    population: "疑似阻塞性睡眠呼吸暂停成人",
    takeaway: "诊断需要完整评估与规范睡眠检测，消费级设备信号不能独立确诊。",
    limitation: "Velmo仅提示保留记录和寻求专业评估，不解释病因。",
  },
  {
    id: "evening-screen-light-rct-2015",
    title:
      "Evening Use of Light-emitting eReaders Negatively Affects Sleep, Circadian Timing, and Next-morning Alertness",
    organization: "Brigham and Women’s Hospital / Harvard Medical School",
    publication: "Proceedings of the National Academy of Sciences",
    year: 2015,
    evidenceType: "randomized_trial",
    strength: "supportive",
    doi: "10.1073/pnas.1418490112",
    population: "健康成人，小样本实验室研究",
    takeaway: "晚间发光屏幕可能延迟节律并延长入睡时间，减少暴露可作为低风险尝试。",
    limitation: "研究场景和剂量不代表所有手机使用情境，不能据此诊断失眠。",
  },
  {
    id: "caffeine-six-hours-rct-2013",
    title: "Caffeine Effects on Sleep Taken 0, 3, or 6 Hours before Going to Bed",
    organization: "Henry Ford Hospital / Wayne State University",
    publication: JCSM,
    year: 2013,
    evidenceType: "randomized_trial",
    strength: "supportive",
    doi: "10.5664/jcsm.3170",
    population: "健康成人，小样本交叉研究",
    takeaway: "睡前 6 小时摄入较高剂量咖啡因仍可能影响睡眠。",
    limitation: "咖啡因敏感度、剂量和代谢差异很大，未记录摄入时不得归因。",
  },
  {
    id: "circadian-light-review-2019",
    title: "Effects of Light on Human Circadian Rhythms, Sleep and Mood",
    organization: "University of Basel / Centre for Chronobiology",
    publication: "Somnologie",
    year: 2019,
    evidenceType: "peer_reviewed_review",
    strength: "supportive",
    doi: "10.1007/s11818-019-00215-x",
    population: "一般成人",
    takeaway: "光照时点是影响昼夜节律的重要线索，晨间光照可用于建立时间锚点。",
    limitation: "综述解释光照时点和个体节律差异，固定体验时长未由该综述确立。眼科特殊情况需遵医嘱。",
  },
  {
    id: "sleep-regularity-observational-2017",
    title:
      "Irregular sleep/wake patterns are associated with poorer academic performance and delayed circadian and sleep/wake timing",
    organization: "Brigham and Women’s Hospital / Harvard Medical School",
    publication: "Scientific Reports",
    year: 2017,
    evidenceType: "observational_study",
    strength: "limited",
    doi: "10.1038/s41598-017-03171-4",
    population: "大学生观察性队列",
    takeaway: "睡眠时间规律性与昼夜节律稳定及日间表现相关。",
    limitation: "观察性关联不能证明固定作息必然改善个人睡眠。",
  },
];

/**
 * Keyed by id, so if two sources shared one, the later would win. A lookup with an unknown id
 * gives undefined at run time whatever the type says, which is why getHomeAdviceEvidence falls
 * back to an empty list.
 */
export const HOME_ADVICE_EVIDENCE: Readonly<Record<string, HomeAdviceEvidence>> = Object.fromEntries(
  SOURCES.map(({ articleId, ...source }) => {
    // The article id goes first even when there is a DOI: "aasm-behavioral-insomnia-2021" has both
    // and links to the literature base plus "/33164742/". A source without one, such as
    // "aasm-duration-consensus-2015", gets the DOI base plus "/10.5665/sleep.4716".
    const url = articleId ? `${LITERATURE_BASE_URL}/${articleId}/` : `${DOI_BASE_URL}/${source.doi}`;
    // The rest pattern has already taken articleId out of source, so the record fits
    // HomeAdviceEvidence.
    return [source.id, { ...source, url }];
  }),
);

/** The sources of these ids, in their order; unknown ones are left out. */
export const getHomeAdviceEvidence = (ids: readonly string[]): HomeAdviceEvidence[] =>
  ids.flatMap((id) => HOME_ADVICE_EVIDENCE[id] ?? []);
