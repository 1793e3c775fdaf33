// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { dreamGarden } from "@/features/play/garden/store/dreamGarden";
import { getDreamQuest, listDreamQuests } from "./catalogue";
import { DreamQuestScreen } from "./DreamQuestScreen";

// No safe area provider is mounted here, so the hook is replaced by one that answers zeros.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ top: 0, bottom: 0 }) }));

// The prologue belongs to season 1 alone, hence the same id for season 2. The last two rows take
// the fallback: season 4 isn't there, and evening 9 is brought down to 7.
it.each([
  [1, 0, "s1_ep0_prologue", "校门走廊"],
  [2, 0, "s1_ep0_prologue", "校门走廊"],
  [2, 3, "s2_ep3_deep_garden", "潮汐·深睡温室"],
  [3, 7, "s3_ep7_observatory", "星尘·梦境天文台"],
  [4, 3, "s1_ep3_deep_garden", "深睡温室"],
  [1, 9, "s1_ep7_observatory", "梦境天文台"],
])("has for season %i, evening %i the quest %s", (season, episode, id, scene) => {
  expect(getDreamQuest(season, episode)).toMatchObject({ id, scene });
});

it("announces each next season on the last evening, and after the third nothing", () => {
  // The prologue and seven evenings make 8, and two later seasons add 7 each: 22.
  expect(listDreamQuests()).toHaveLength(22);
  const teases = [1, 2, 3].map((season) => getDreamQuest(season, 7).nextTease);
  expect(teases.map((tease) => tease.match(/S\d/)?.[0])).toEqual(["S2", "S3", undefined]);
});

it("leads page by page to one seed, however often it is planted", async () => {
  const finish = vi.fn();
  render(<DreamQuestScreen quest={getDreamQuest(1, 2)} classmateName="夜航员" onFinish={finish} />);
  const press = (name: string | RegExp) => fireEvent.click(screen.getByRole("button", { name }));
  press("走进走廊");
  press(/^绕圈的车厢/);
  press("我明白了");
  screen.getByText("夜航员");
  press("点亮同学的灯");
  press("完成练习");
  press("关灯");
  press("种下种子");
  press("种下中…");
  await screen.findByText(/^月台种子已种下。/);
  await vi.waitFor(() => {
    press(/晚安$/);
    expect(finish).toHaveBeenCalledOnce();
  });
  // One plant, although the planting button was pressed twice: the second press came while the
  // first was under way.
  expect(dreamGarden.get().plants.map(({ seedId }) => seedId)).toEqual(["station_seed"]);
  cleanup();

  // Stops at the planting without waiting for the answer, so that each case can await its own
  // message.
  function plantAnother() {
    render(<DreamQuestScreen quest={getDreamQuest(1, 3)} onFinish={finish} />);
    for (const name of ["走进走廊", /^断断续续的藤/, "我明白了", "点亮同学的灯", "完成练习", "关灯", "种下种子"])
      press(name);
  }
  // The plant of the first run is still in the garden, so tonight's second one is refused.
  plantAnother();
  await screen.findByText(/^今晚已种过一株。/);
  cleanup();

  // Takes that refusal away. It has to come before change is replaced, since the emptying needs
  // the real one.
  await dreamGarden.change((garden) => ({ ...garden, plants: [] }));
  vi.spyOn(dreamGarden, "change").mockResolvedValue(false);
  plantAnother();
  await screen.findByText("今晚先记下这一页，种子稍后再埋。");
});
