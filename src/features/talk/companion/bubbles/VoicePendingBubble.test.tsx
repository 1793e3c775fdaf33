// @vitest-environment jsdom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import type { VoicePending } from "@/features/sound/voice/hear/voicePending";
import { UserBubble } from "./simpleBubbles";
import { VoiceMessageActionsContext } from "./VoiceMessageActionsContext";

/**
 * Shared by the tests and not reset between them; the calls counted below hold because the first
 * test clicks nothing.
 */
const actions = { retry: vi.fn(), dismiss: vi.fn(), confirm: vi.fn() };
/**
 * The case is spread last, so it overrides the status and the duration. Without a confirmReason
 * the line for a short transcript is expected.
 */
const bubble = (pending: Partial<VoicePending>) => (
  <VoiceMessageActionsContext value={actions}>
    <UserBubble
      msg={{ id: "a", role: "user", text: "", voicePending: { durationMs: 2600, status: "confirm", ...pending } }}
    />
  </VoiceMessageActionsContext>
);
const button = (name: string) => screen.getByRole("button", { name });
const shown = () => screen.getAllByRole("button").map(({ textContent }) => textContent);

// Each case gives the pending state, the texts to be found and the buttons in their order. 2600 ms
// reads as 3″, and a duration of 0 leaves the plain name.
it.each<[Partial<VoicePending>, string[], string[]]>([
  [{ status: "queued" }, ["语音 3″", "等待识别…"], ["删除"]],
  [{ status: "ready", durationMs: 0, transcript: "我睡不着" }, ["语音转写", "等待按顺序发送…", "我睡不着"], ["删除"]],
  [
    { status: "failed", error: "识别失败", retryable: true },
    ["识别失败", "这段录音只留15分钟，关掉应用就没了。"],
    ["重试", "删除"],
  ],
  [{ status: "failed", error: "没听清" }, ["没听清"], ["删除"]],
  [{ transcript: "嗯" }, ["识别内容较短，请确认后发送。", "嗯"], ["编辑", "发送", "删除"]],
])("tells what %j waits for", (pending, texts, buttons) => {
  render(bubble(pending));
  // getByText throws unless exactly one element matches, so it needs no expect.
  for (const text of texts) screen.getByText(text);
  expect(shown()).toEqual(buttons);
});

it("sends the words as they were heard or as the user mended them, and never none", () => {
  const { rerender } = render(bubble({ transcript: "嗯" }));
  fireEvent.click(button("发送"));
  fireEvent.click(button("编辑"));
  const edit = (value: string) => fireEvent.change(screen.getByLabelText("编辑语音转写"), { target: { value } });
  edit("  ");
  fireEvent.click(button("发送"));
  edit("嗯，睡不着");
  fireEvent.click(button("发送"));
  // Three clicks on send give two calls: blanks disable the button. Unedited words arrive as
  // undefined.
  expect(actions.confirm.mock.calls).toEqual([
    ["a", undefined],
    ["a", "嗯，睡不着"],
  ]);
  // A new transcript closes the field and drops the edit.
  rerender(bubble({ transcript: "嗯嗯" }));
  expect([screen.queryByLabelText("编辑语音转写"), screen.getByText("嗯嗯")]).toMatchObject([null, {}]);
});
