// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { beforeEach, expect, it, vi } from "vitest";

vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));

const buyer = vi.hoisted(() => ({ isUser: false, orders: [] as unknown[] }));
vi.mock("@/features/user/energy/energyClient", async (load) => {
  const client = await load<typeof import("@/features/user/energy/energyClient")>();
  return { ...client, shouldUseServerLedger: async () => buyer.isUser };
});
vi.mock("@/features/play/shop/pay", async (load) => ({
  ...(await load<object>()),
  async pay(order: unknown) {
    buyer.orders.push(order);
    return { isPaid: true, taken: 680 };
  },
}));

const openings: string[] = [];
const onClose = () => void openings.push("closed");

async function openWallet() {
  vi.resetModules();
  const [{ default: Wallet }, engine, pages, planMode, { PLAN_MODE_OFF }] = await Promise.all([
    import("./EnergyWalletScreen"),
    import("@/features/play/tasks"),
    import("@/ui/pages"),
    import("@/features/user/planMode/planMode"),
    import("@/features/user/planMode/planPolicy"),
  ]);
  for (const name of ["sleepMonitor", "soundPlayer", "devices", "companion", "checkIn"] as const) {
    pages.placePage(name, () => void openings.push(name));
  }
  pages.registerPages({ sleepMonitor: vi.fn(), soundPlayer: vi.fn() });
  pages.placePage("shopAddress", () => void openings.push("address"));
  return {
    ...engine,
    joinPlan: () => planMode.setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" }),
    show() {
      render(<Wallet visible onClose={onClose} />);
      fireEvent.click(screen.getByRole("button", { name: "任务" }));
    },
  };
}
let app: Awaited<ReturnType<typeof openWallet>>;

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date("2026-03-02T21:30:00+08:00"), toFake: ["Date"] });
  openings.length = 0;
  app = await openWallet();
});

const button = (name: string) => screen.findByRole("button", { name });
const buttons = () => screen.getAllByRole("button", { name: /：/ }).map((row) => row.getAttribute("aria-label"));

it("puts first what can be claimed, also what it doesn't list otherwise, and pays it once", async () => {
  await app.submitTaskEvidence("breathing", { type: "breathing_478" });
  app.show();
  const claim = await button("领取：478呼吸练习");
  expect(buttons()[0]).toBe("领取：478呼吸练习");
  fireEvent.click(claim);
  fireEvent.click(claim);
  await screen.findByText("获得 5 能量");
  await waitFor(() => expect(screen.queryByText("现在可以领取")).toBeNull());
  fireEvent.click(screen.getByRole("button", { name: "记录" }));
  expect(screen.getAllByText("+5")).toHaveLength(1);
  screen.getByText("你在 21:30 完成了 478 呼吸练习。");
});

it("leads to where a task is done, and remembers that the user went", async () => {
  app.show();
  fireEvent.click(await button("去完成：助眠音律"));
  await waitFor(() => expect(openings).toEqual(["closed", "soundPlayer"]));
  await button("继续：助眠音律");
});

it("claims what was proved since the row was drawn", async () => {
  app.show();
  const row = await button("去完成：冥想引导");
  const proof = app.submitTaskEvidence("meditation", { type: "meditation" });
  fireEvent.click(row);
  await proof;
  await screen.findByText("获得 10 能量");
  expect(openings).toEqual([]);
});

it("asks for no early night under a sleep plan", async () => {
  app.show();
  await button("去完成：早睡打卡");
  cleanup();
  app.joinPlan();
  app.show();
  await button("去完成：晨间打卡");
  expect(buttons()).not.toContain("去完成：早睡打卡");
  fireEvent.click(screen.getByRole("button", { name: "成就" }));
  expect(screen.queryByText("早睡早起")).toBeNull();
});

it("promises energy only for achievements that can be reached", () => {
  app.show();
  fireEvent.click(screen.getByRole("button", { name: "成就" }));
  for (const name of ["奇遇旅人", "睡眠王者"]) screen.getByText(name);
  expect([screen.queryByText("60"), screen.queryByText("2000")]).toEqual([expect.anything(), null]);
});

/** One thing to redeem, and the phone's dialogs. */
async function openShop() {
  const [{ AlertHost }, { setEnergyProducts }, addresses] = await Promise.all([
    import("@/platform/alert"),
    import("@/features/play/shop/products"),
    import("@/features/play/shop/addresses"),
  ]);
  const price = { energyPrice: 680, rmbPrice: 68 };
  setEnergyProducts([{ id: "mask", name: "眼罩", ...price, details: [], imageSlides: [] }]);
  app.show();
  render(<AlertHost />);
  fireEvent.click(screen.getByRole("button", { name: "总览" }));
  return { card: await button("兑换眼罩，680 能量"), ...addresses };
}

it("asks once before it redeems, however often the card is tapped, and sends it where it said", async () => {
  buyer.isUser = true;
  const { card, saveAddress } = await openShop();
  fireEvent.click(card);
  await waitFor(() => expect(openings).toEqual(["address"]));
  const address = { receiverName: "小安", phone: "13800138000", region: "上海市", detail: "安福路 1 号" };
  await saveAddress({ ...address, isDefault: true });
  fireEvent.click(card);
  fireEvent.click(card);
  await screen.findByText("会从余额里扣除 680 能量，寄到： 小安 13800138000 上海市 安福路 1 号");
  fireEvent.click(await button("兑换"));
  await screen.findByText("已兑换「眼罩」，消耗 680 能量。");
  expect(screen.queryByRole("alertdialog")).toBeNull();
  expect(buyer.orders).toMatchObject([{ lines: [{ productId: "mask", quantity: 1 }], address }]);
});

it("takes nothing from a guest, and asks him for no address", async () => {
  buyer.isUser = false;
  const { card } = await openShop();
  fireEvent.click(card);
  await screen.findByText("登录后才能兑换");
  expect(openings).toEqual([]);
});
