/*
 * Tests the expert requests against a running test server, and the record readers against
 * hand-made values. Each test gets a server of its own, closed afterwards. The tests that talk to
 * it start the app first, then import the api module, then make sure of a session before they ask
 * anything.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, startApp } from "@tests/phones";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { readConsultation, readExpert, sortExperts } from "./expertRecords";

let server: RunningServer;
// console.error is not silenced, so real errors still show in the test output.
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
// A fresh server keeps the questions and faults of one test out of the next.
beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
});
afterEach(() => server.close());

/**
 * The literal types from as const are needed: the request type takes only certain times, and only
 * true as consent.
 */
const question = {
  question: "最近三周入睡越来越慢，想知道怎么办",
  preferredTime: "anytime",
  privacyConsent: true,
} as const;

it("brings a question to an expert and his answer back, also after a guest has logged in", async () => {
  const app = await startApp(server);
  const api = await import("./expertsApi");
  await app.ensureApiSession();
  const [first] = (await api.fetchPublishedExperts()) ?? [];
  expect(first).toMatchObject({ name: "林越", price: "¥199/次" });
  const sent = await api.createExpertConsultation({ expertId: "lin-yue", ...question });
  expect(sent.consultation).toMatchObject({ status: "submitted", expertReply: null });
  // The question was sent before this login. The list read below must still hold it, which shows
  // that it followed the user into the account.
  await app.logIn("13800138000");
  // Plays the expert's part through the test server's control route.
  await fetch(`${server.url}/_control/experts`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ reply: "先固定起床时间。" }),
  });
  expect(await api.fetchMyExpertConsultations()).toMatchObject([
    { status: "replied", expertReply: "先固定起床时间。" },
  ]);
});

// Each row holds a name, the fault and the text the user should see. A message in words is passed
// on, while a bare code such as "server_error" gives way to the general text. The half answer
// succeeds with only an id, so readConsultation refuses it.
it.each([
  ["the server's own words", { status: 500, body: { message: "专家今天休息" } }, "专家今天休息"],
  ["no code", { status: 500, body: { error: "server_error" } }, "预约提交失败，请稍后再试"],
  ["something of our own", { status: 500, body: {} }, "预约提交失败，请稍后再试"],
  ["half an answer", { body: { consultation: { id: "1" } } }, "服务器返回的数据不完整"],
  ["a lost connection", { how: "cut" as const }, "网络不可用，请稍后再试"],
])("tells a failure by %s", async (_, fault, error) => {
  const app = await startApp(server);
  const api = await import("./expertsApi");
  await app.ensureApiSession();
  // The fault is added after the session is there and is tied to this one route, so only the
  // consultation request fails.
  server.faults.add({ on: "POST /experts/consultations", ...fault });
  expect(await api.createExpertConsultation({ expertId: "lin-yue", ...question })).toEqual({
    consultation: null,
    error,
  });
});

it("invents nothing about an expert, and puts first who fits", () => {
  const plain = readExpert({ id: "a", name: "安", tags: [], serviceMethods: [] });
  expect(plain).toMatchObject({ title: "Velmo认证睡眠顾问", specialties: [], serviceMethods: [], price: "价格待定" });
  const fitting = readExpert({ id: "b", name: "易", tags: ["失眠", "易醒"], serviceMethods: [] });
  // The fitting expert goes in second with two hits against none, so coming out first proves the
  // sort. The filter narrows away undefined for the type.
  expect(
    sortExperts(
      [plain, fitting].filter((expert) => expert !== undefined),
      "浅睡易醒型",
    )[0],
  ).toBe(fitting);
  // Covers a numeric id, underscored names, and no status or update time. The last two fall back
  // to "submitted" and the creation date.
  const old = { id: 1, expert_id: "b", question: "问", preferred_time: "anytime", created_at: "2026-06-01" };
  expect(readConsultation(old)).toMatchObject({ id: "1", status: "submitted", updatedAt: "2026-06-01" });
  expect(readConsultation({ ...old, status: "pending" })).toBeUndefined();
});
