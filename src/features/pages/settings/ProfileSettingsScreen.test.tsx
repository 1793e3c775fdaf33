// @vitest-environment jsdom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { currentDanger } from "@/features/talk/chat/routing/alarmCard";
import { defaultProfile } from "@/features/user/profile/profileStore";
import { ProfileSettingsScreen } from "./ProfileSettingsScreen";

// The screen is rendered without a native host, so the insets are fixed at zero here.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));
vi.mock("@/platform/imagePicker", () => ({ pickPicture: vi.fn() }));

it("keeps what was typed while the profile changes, and takes over the rest", () => {
  const onSave = vi.fn();
  const page = (changes: object) => (
    <ProfileSettingsScreen profile={{ ...defaultProfile, ...changes }} onBack={() => undefined} onSave={onSave} />
  );
  const { rerender } = render(page({ nickname: "小周", bio: "旧" }));
  // The nickname counts as touched from here on, so the profile that arrives below must not
  // replace it.
  fireEvent.change(screen.getByRole("textbox", { name: "昵称" }), { target: { value: "小舟" } });
  // 99 is expected back as 100 in the saved profile: the height is corrected between the field and
  // onSave.
  fireEvent.change(screen.getByRole("textbox", { name: "身高 cm" }), { target: { value: "99" } });
  // This stands for a sync during editing. Bio and weight were not touched, so the save must carry
  // their new values.
  rerender(page({ nickname: "周周", bio: "别的手机写的", weight: 71 }));
  fireEvent.click(screen.getByRole("button", { name: "保存" }));
  expect(onSave.mock.calls).toMatchObject([[{ nickname: "小舟", height: 100, bio: "别的手机写的", weight: 71 }]]);
});

it("shows help first to who tells strangers of danger, and saves at the next press", () => {
  const onSave = vi.fn();
  render(<ProfileSettingsScreen profile={defaultProfile} onBack={() => undefined} onSave={onSave} />);
  const save = () => fireEvent.click(screen.getByRole("button", { name: "保存" }));
  const bio = "每天都这样熬，真的撑不下去，不想活了";
  fireEvent.change(screen.getByRole("textbox", { name: "个人简介" }), { target: { value: bio } });
  save();
  // The first press raises the danger and returns before onSave, hence zero calls.
  expect([currentDanger()?.reason, onSave.mock.calls.length]).toEqual(["self_harm", 0]);
  // The words are the same as at the first press, so they are not held again.
  save();
  expect(onSave).toHaveBeenCalledWith(expect.objectContaining({ bio }));
});
