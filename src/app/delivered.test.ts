import { readdirSync, readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { expect, it, vi } from "vitest";
import { FEATURES } from "./features";

vi.mock("@/platform/database", () => import("@tests/kits/database"));

const root = fileURLToPath(new URL("../", import.meta.url));
const code = readdirSync(root, { recursive: true, encoding: "utf8" })
  .filter((path) => /(?<!\.test)\.tsx?$/.test(path))
  .map((path) => readFileSync(root + path, "utf8"))
  .join("\n");

/** The fields that features have added to an interface of others. */
const declaredIn = (name: string) =>
  [...code.matchAll(new RegExp(`^  interface ${name} \\{\\n(.*?)^  \\}`, "gms"))]
    .flatMap(([, body = ""]) => [...body.matchAll(/^ {4}(\w+)\??:/gm)].map(([, field]) => field))
    .sort();

/** Pages whose door is shut in this build. */
const SHUT = ["nightSchool"];
/** What the consultation's card and its answer bear with them. */
const BESIDE_A_CARD = ["consultAnswer", "consultFollowUpChips", "consultSessionClosed", "consultSummaryPreview"];

it.each([
  ["a button that does nothing", "Pages", "pages", SHUT],
  ["a card that is never drawn", "MessageFields", "messageCards", BESIDE_A_CARD],
] as const)("leaves nothing declared and undelivered: %s", (_, name, kind, others) => {
  const delivered = Object.values(FEATURES).flatMap((feature) => Object.keys(feature[kind] ?? {}));
  expect(declaredIn(name)).toEqual([...delivered, ...others].sort());
});
