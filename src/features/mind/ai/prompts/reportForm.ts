/*
 * Gives the user message for the report insight, with the full JSON form to be filled in.
 */
import { FOCUS_KEYS, STAGE_KEYS } from "../reportTypes";

/**
 * The allowed keys are joined from the shared lists, so a new key appears here by itself. The 6 in
 * the closing rules is typed by hand and must be kept in step with STAGE_KEYS.
 */
export const REPORT_INSIGHT_REQUEST = `请根据以下睡眠综合事实，输出 JSON（禁止 suggestions / 今晚行动）：
{
  "summaryLabel": "总评，不超过 4 个字",
  "deltaTitle": "昨夜最主要的变化，带一个数字",
  "deltaSub": "一句话，和近期对照",
  "focusKey": "${FOCUS_KEYS.join("|")}",
  "focusLabel": "焦点阶段 · 焦点名称",
  "focusInsight": "2～4 句综合分析，不给建议",
  "populationCompare": {
    "youLabel": "用户的数值",
    "normLabel": "参照人群",
    "normRange": "常见范围",
    "fillPct": 0.0,
    "caption": "一句说明 · 非诊断"
  },
  "evidenceIds": ["候选证据库里的 id，最多 2 个"],
  "stageGlances": [{"key": "deep", "label": "深睡", "value": "1h12", "trend": "↓", "note": "一句短注，最多 5 条"}],
  "vitalsGlance": "有生命体征时写一句，没有就省略",
  "overallSynthesis": "2～3 句总结",
  "companionPrompt": "给陪伴者的追问，先请它解释，不要行动清单",
  "stageAssessments": [{"key": "${STAGE_KEYS.join("|")}", "label": "维度名称", "assessment": "1～2 句"}]
}

populationCompare 和 deltaTitle 可以沿用预选的值，但 focusInsight 必须跨来源推理。
stageAssessments 尽量覆盖全部 6 个维度。
stageGlances.trend：方向上升写「↑」，下降写「↓」，其余写「→」，绝不与较前一晚的方向矛盾。`;
