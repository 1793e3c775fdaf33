// @vitest-environment jsdom
import { act, renderHook, waitFor } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { currentDanger } from "@/features/talk/chat/routing/alarmCard";
import type { ExpertConsultation } from "./types";
import { useConsultation } from "./useConsultation";

/**
 * vi.mock is lifted above the other statements, so the state its factory uses must be hoisted with
 * it. The tests steer the fake through this object.
 */
const server = vi.hoisted(() => ({ kept: [] as ExpertConsultation[], sent: 0, isReadable: true }));
vi.mock("./expertsApi", () => ({
  NO_NETWORK: "网络不可用，请稍后再试",
  fetchPublishedExperts: async () => [{ remoteId: "a", name: "安", title: "", specialties: [], price: "¥1/次" }],
  // Null stands for a list that can't be read. The copy keeps a later unshift from changing an
  // array the hook already holds.
  fetchMyExpertConsultations: async () => (server.isReadable ? [...server.kept] : null),
  /** Each question arrives, and each answer is lost. */
  async createExpertConsultation({ expertId, question }: ExpertConsultation) {
    // Counts the questions that reached the server; the assertions below use it to prove that none
    // is sent twice.
    server.sent += 1;
    const at = "2026-06-01T00:00:00Z";
    const request = { id: `${server.sent}`, expertId, question, status: "submitted", createdAt: at, updatedAt: at };
    server.kept.unshift(request as ExpertConsultation);
    return { consultation: null, error: "网络不可用，请稍后再试" };
  },
}));

it("sends a question once, though its answer is lost and the network with it", async () => {
  const { result } = renderHook(() => useConsultation(true, ""));
  // Nothing can be sent until the experts are loaded and the first of them is chosen.
  await waitFor(() => expect(result.current.chosen).toBeDefined());
  act(() => {
    result.current.setQuestion("最近三周入睡越来越慢，怎么办");
    result.current.setConsent(true);
  });
  // The first send arrives, but neither its answer nor the list can be read. The second finds the
  // same attempt still open and, unable to check, doesn't send again: the count stays 1.
  server.isReadable = false;
  await act(() => result.current.send());
  await act(() => result.current.send());
  expect([result.current.error, result.current.isSent, server.sent]).toEqual(["网络不可用，请稍后再试", false, 1]);
  // Now the list can be read, so the third send finds the question there and reports success
  // without another request.
  server.isReadable = true;
  await act(() => result.current.send());
  expect([result.current.error, result.current.isSent, server.sent]).toEqual(["", true, 1]);
  expect(result.current.requests).toHaveLength(1);
  // Reloading must not take back the news that the question was sent.
  await act(async () => result.current.reload());
  expect(result.current.isSent).toBe(true);
  // A second question that can't be sent isn't told to have arrived.
  act(() => {
    result.current.setQuestion("周末总是睡到中午，该怎么调整");
    result.current.setConsent(true);
  });
  server.isReadable = false;
  await act(() => result.current.send());
  expect([result.current.error, result.current.isSent]).toEqual(["网络不可用，请稍后再试", false]);
});

it("hears a cry for help that is too short to be sent", () => {
  const { result } = renderHook(() => useConsultation(true, ""));
  // Four characters, below the least length of ten: sending stays barred, yet the danger must be
  // raised.
  act(() => result.current.setQuestion("不想活了"));
  act(() => result.current.hearShort());
  expect([result.current.canSend, currentDanger()?.reason]).toEqual([false, "self_harm"]);
});
