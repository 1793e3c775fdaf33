// @vitest-environment jsdom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import GardenVisit from "./GardenVisit";

// The page is rendered without a safe area provider, so the hook is replaced by one with zero
// insets.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));

// After the way back the same id is still passed, yet the list appears, which shows the "once". A
// different id counts as a new request.
it("opens the garden that was asked for, once, or says why it stays closed", async () => {
  const visit = (peerId: string) => <GardenVisit visible onClose={() => undefined} peerId={peerId} />;
  const { rerender } = render(visit("local_peer_moon"));
  await screen.findByText("月下行者的园");
  fireEvent.click(screen.getByRole("button", { name: "返回" }));
  await screen.findByRole("button", { name: /^云朵来信，/ });
  rerender(visit("somebody"));
  await screen.findByText("只能访互加好友或本周睡眠小队同学的园");
  expect(screen.queryByRole("button", { name: /^云朵来信，/ })).toBeNull();
});
