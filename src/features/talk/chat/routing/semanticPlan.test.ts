import { expect, it } from "vitest";
import { COMPANION_ONTOLOGY, readCompanionSemanticResolution, resolveCompanionSemanticPlan } from "./semanticPlan";

const plan = {
  responseStyle: "chat",
  caseRelation: "none",
  intents: ["sleep.query", "education"],
  actions: [{ type: "sleep.summary", days: 7, color: "blue" }],
  risk: "none",
};
const reply = (changes: object = {}, envelope: object = {}) => ({
  kind: "plan",
  mode: "active",
  schemaVersion: 1,
  ontologyVersion: "1.0.0",
  ontologyChecksum: COMPANION_ONTOLOGY.checksum,
  plan: { ...plan, ...changes },
  ...envelope,
});

it("is switched off and asks nobody", async () => {
  const post = () => Promise.reject(new Error("no request expected"));
  await expect(resolveCompanionSemanticPlan({ message: "你好", history: [], mode: "auto" }, post)).resolves.toEqual({
    kind: "disabled",
  });
});

it("keeps of a valid plan only what it knows", () => {
  expect(readCompanionSemanticResolution(reply())).toEqual({
    kind: "plan",
    plan: { ...plan, actions: [{ type: "sleep.summary", days: 7 }] },
  });
});

it.each<[string, unknown, string]>([
  ["nothing", null, "transport"],
  ["a list", [], "invalid_plan"],
  ["another ontology", reply({}, { ontologyChecksum: "0" }), "invalid_plan"],
  ["an unknown mode", reply({}, { mode: "test" }), "invalid_plan"],
  ["no quota", { kind: "fallback", mode: "active", reason: "quota_exceeded" }, "quota_exceeded"],
  ["a strange reason", { kind: "fallback", mode: "active", reason: "moon" }, "server_fallback"],
  ["an old client", { kind: "disabled", reason: "incompatible_version" }, "incompatible_version"],
  ["another span of days", reply({ actions: [{ type: "sleep.summary", days: 30 }] }), "invalid_plan"],
  ["actions in danger", reply({ risk: "possible" }), "invalid_plan"],
  ["actions beside a question", reply({ clarify: "哪一晚？" }), "invalid_plan"],
  ["an action without its intent", reply({ intents: ["education"] }), "invalid_plan"],
  ["a blank answer", reply({ answerOnly: " " }), "invalid_plan"],
  ["the same intent twice", reply({ intents: ["sleep.query", "sleep.query"] }), "invalid_plan"],
  ["a new case in chat style", reply({ caseRelation: "new_case", actions: [] }), "invalid_plan"],
])("falls back on %s", (_name, given, reason) => {
  expect(readCompanionSemanticResolution(given)).toEqual({ kind: "fallback", reason });
});

it.each([[{ kind: "disabled", reason: "guest" }], [reply({}, { mode: "shadow" })]])(
  "%o leaves the rules in charge",
  (given) => {
    expect(readCompanionSemanticResolution(given)).toEqual({ kind: "disabled" });
  },
);
