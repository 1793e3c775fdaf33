// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { AppModal } from "./AppModal";
import { closeAllLayers } from "./layers";
import { LoadedPage, PageHost } from "./PageHost";
import { closePage, openPage, type PageProps, placePage, registerPages } from "./pages";
import { AppText, AppTextInput } from "./reading/AppText";
import { ToastOverlay } from "./Toast";

declare module "./pages" {
  interface Pages {
    letter: undefined;
    stamps: { country?: string };
    desk: undefined;
    lost: undefined;
    torn: undefined;
  }
}

function Page({ visible, onClose, title }: PageProps<"letter"> & { title: string }) {
  const [text, setText] = useState("");
  return (
    <AppModal visible={visible} onRequestClose={onClose} animationType="none">
      <AppTextInput aria-label={title} value={text} onChangeText={setText} />
    </AppModal>
  );
}
const load = vi.fn(async () => ({ default: (props: PageProps<"letter">) => <Page {...props} title="lost" /> }));
let isTorn = true;
function Torn(props: PageProps<"letter">) {
  if (isTorn) throw new Error("no rows");
  return <Page {...props} title="torn" />;
}
registerPages({
  torn: async () => ({ default: Torn }),
  letter: async () => ({ default: (props) => <Page {...props} title="letter" /> }),
  stamps: async () => ({ default: ({ country = "", ...props }) => <Page {...props} title={`stamps${country}`} /> }),
  lost: load,
});

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const shown = () => screen.queryAllByRole("textbox").map((field) => field.getAttribute("aria-label"));
const field = (name: string) => screen.getByLabelText(name) as HTMLInputElement;
const write = (name: string, text: string) => fireEvent.change(field(name), { target: { value: text } });
/** The window that takes the back button. */
const top = () => [...document.querySelectorAll('[aria-modal="true"]')].at(-1)?.querySelector("input")?.ariaLabel;

beforeEach(() => void vi.useFakeTimers());
/** The account ends, and with it all that is on screen. */
async function endAccount() {
  await act(async () => {
    const gone = closeAllLayers();
    await vi.advanceTimersByTimeAsync(1000);
    await gone;
  });
  cleanup();
}
afterEach(async () => {
  await endAccount();
  vi.useRealTimers();
  phone.windows.areIPhones = false;
});

describe.each(["Android", "iPhone"])("where windows are an %s's", (kind) => {
  const isIPhone = kind === "iPhone";
  beforeEach(async () => {
    phone.windows.areIPhones = isIPhone;
    phone.windows.refusals = [];
    render(
      <>
        <PageHost />
        <ToastOverlay />
      </>,
    );
    act(() => openPage("letter"));
    await pass(1000);
  });
  afterEach(async () => {
    expect(phone.windows.refusals).toEqual([]);
    // An iPhone's windows must close before they are taken away.
    await endAccount();
  });

  it("a page that replaces another waits only where it must", async () => {
    act(() => openPage("stamps", { country: "France" }));
    await pass(1000);
    act(() => closePage("stamps"));
    await pass(1000);
    act(() => {
      closePage("letter");
      openPage("stamps", { country: "Peru" });
    });
    expect(shown()).toEqual([isIPhone ? "letter" : "stampsPeru"]);
    await pass(1000);
    expect(shown()).toEqual(["stampsPeru"]);
  });

  it("a page lies above the one that stays, which can't take it along, and keeps what was typed", async () => {
    write("letter", "Dear");
    act(() => openPage("stamps"));
    await pass(1000);
    write("stamps", "two");
    expect(top()).toBe("stamps");
    act(() => closePage("letter"));
    await pass(1000);
    expect(field("stamps").value).toBe("two");
    act(() => phone.back());
    await pass(1000);
    expect(shown()).toEqual([]);

    act(() => openPage("stamps"));
    await pass(1000);
    act(() => openPage("letter"));
    await pass(1000);
    expect([top(), field("letter").value, field("stamps").value]).toEqual(["letter", "Dear", "two"]);
  });

  it("all of them leave the view of a tab to which one of them leads", async () => {
    const show = vi.fn();
    placePage("desk", show);
    act(() => openPage("stamps"));
    await pass(1000);
    act(() => openPage("desk"));
    await pass(1000);
    expect([shown(), show.mock.calls.length]).toEqual([[], 1]);
  });

  it("all of them go with the account, and what was typed", async () => {
    write("letter", "Dear");
    act(() => openPage("stamps"));
    await pass(1000);
    await endAccount();
    render(<PageHost />);
    await pass(1000);
    expect(shown()).toEqual([]);
    act(() => openPage("letter"));
    await pass(1000);
    expect([shown(), field("letter").value]).toEqual([["letter"], ""]);
  });
});

it("says that a page could not be loaded, and tries again", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  render(
    <>
      <PageHost />
      <ToastOverlay />
    </>,
  );
  load.mockRejectedValueOnce(new Error("no network"));
  act(() => openPage("lost"));
  await pass(10);
  expect(screen.getByRole("status").textContent).toBe("没有打开，请再试一次");
  act(() => openPage("lost"));
  await pass(10);
  expect(shown()).toEqual(["lost"]);
});

it("closes a page that can't be drawn, leaves the others alone, and tries again", async () => {
  for (const method of ["warn", "error"] as const) vi.spyOn(console, method).mockImplementation(() => {});
  render(
    <>
      <PageHost />
      <ToastOverlay />
      <LoadedPage
        name="torn"
        told={undefined}
        visible
        onClose={() => undefined}
        fallback={<AppText>nothing</AppText>}
      />
    </>,
  );
  act(() => openPage("letter"));
  await pass(10);
  act(() => openPage("torn"));
  await pass(10);
  expect([shown(), screen.getByRole("status").textContent]).toEqual([["letter"], "没有打开，请再试一次"]);
  expect(screen.getByText("nothing")).toBeTruthy();
  isTorn = false;
  act(() => openPage("torn"));
  await pass(10);
  expect(shown()).toEqual(["letter", "torn"]);
});
