import type { AgentPayload, ReportSection } from "../agentTypes";

const lines = (...texts: (string | false | undefined)[]) => texts.filter(Boolean).join("\n");

function sectionText(section: ReportSection): string {
  switch (section.type) {
    case "heading":
      return `【${section.text}】`;
    case "paragraph":
      return section.text;
    case "bullets":
      return section.items.map((item) => `· ${item}`).join("\n");
    case "metrics":
      return section.items.map(({ label, value }) => `${label}: ${value}`).join(" · ");
    case "table":
      if (section.isPrivate) return "";
      return lines(section.title ?? "表格", ...[section.columns, ...section.rows].map((row) => row.join(" | ")));
  }
}

/** A card in words, for the AI that tells of it. */
export function serializePayloadForLlm(payload: AgentPayload): string {
  switch (payload.kind) {
    case "table":
      return lines(
        "类型: 睡眠数据表",
        `标题: ${payload.title}`,
        `列: ${payload.columns.join(" · ")}`,
        ...payload.rows.map((row, index) => `行${index + 1}: ${row.join(" | ")}`),
        payload.summary && `要点: ${payload.summary}`,
      );
    case "products":
      return lines(
        `类型: 商品推荐 (${payload.items.length} 件)`,
        payload.intro && `引言: ${payload.intro}`,
        ...payload.items.map(({ name, aiReason, rmbPrice }) => `- ${name}: ${aiReason} (¥${rmbPrice})`),
      );
    case "tasks":
      return lines(
        `类型: 今晚任务 (${payload.items.length} 项)`,
        payload.intro && `引言: ${payload.intro}`,
        ...payload.items.map(
          ({ name, hint, energyReward }) =>
            `- ${name}${hint ? ` · ${hint}` : ""}${energyReward ? ` +${energyReward}能量` : ""}`,
        ),
      );
    case "report":
      return lines(`类型: 详细报告 · ${payload.title}`, ...payload.sections.map(sectionText));
    case "text":
      return lines("类型: 文本", payload.markdown);
    case "error":
      return lines("类型: 提示", payload.message, payload.suggest && `建议: ${payload.suggest}`);
    case "action":
      return lines(`类型: 动作 ${payload.action}`, payload.message);
    case "progress":
      return lines(`类型: 进度 ${payload.step}`, payload.detail);
    case "sounds":
      return lines(
        `类型: 助眠音律 (${payload.items.length} 段)`,
        payload.intro,
        ...payload.items.map(({ name, description }) => `- ${name}: ${description}`),
      );
  }
}
