/*
 * Checks dreams first as plain functions with fixed input, then as requests to a scripted server.
 * For the second kind openDreams starts the phone and loads the modules, a test puts its answers
 * into phone.scripts under the call's name, and phone.sent tells afterwards what was asked. Where
 * no script answers, the tests expect the locally made card or picture, which also serves as the
 * value to compare with.
 */
import { json, startPhone } from "@tests/kits/accountPhone";
import { afterEach, expect, it, vi } from "vitest";
import { fnv1a32 } from "@/core/hash";
import { type DreamInterpretInput, parseInterpretJson } from "./dreamInterpret";
import { buildStoryboardFallback, parseStoryboardJson, splitDreamTextToThreeBeats } from "./dreamStoryboard";
import { buildProceduralDreamSvg, proceduralDreamImageUri } from "./proceduralDream";

vi.spyOn(console, "warn").mockImplementation(() => {});
afterEach(() => vi.unstubAllGlobals());

it("draws the same night for the same dream, byte for byte", () => {
  const svg = buildProceduralDreamSvg("在海上飞", "惊奇", ["水", "飞行", "鸟", "灯"], 1000);
  // Length and hash together pin the whole drawing, so any change to its output, even in spacing,
  // has to be entered here.
  expect([svg.length, fnv1a32(svg)]).toEqual([12492, 1093237319]);
  expect(svg.match(/<(?:circle|polygon|path|rect|text)/g)?.length).toBeGreaterThan(50);
  const lines = buildProceduralDreamSvg("", "开心", [], 1).split("\n");
  // With no dream text the mood is written below the picture, and parts that draw nothing still
  // leave their indented lines.
  expect(lines.slice(-5)).toEqual(["  ", "  ", "  ", expect.stringContaining(">开心</text>"), "</svg>"]);
});

it("gives every dream a picture that can be shown, whatever is written in it", () => {
  const uri = proceduralDreamImageUri(`<b>"&${"🌙".repeat(20)}`, "平静", [], 1);
  // The markup characters are gone and six whole moons remain. Each moon is two UTF-16 units, and
  // half of one couldn't be encoded in a URI.
  expect(decodeURIComponent(uri)).toContain(`>b${"🌙".repeat(6)}</text>`);
});

it("writes the dream below its picture, and no order to a painter", () => {
  // Takes what stands in the first text element, which is the caption.
  const caption = (text: string) => />([^<]*)<\/text>/.exec(buildProceduralDreamSvg(text, "平静", [], 1))?.[1];
  expect(caption("winter night, soft snow，车站里只有一条长椅")).toBe("车站里只有一条长椅");
  // Latin letters alone don't make a clause an order to a painter: this one stays, while the
  // English phrase above is left out.
  expect(caption("KTV，有人唱歌")).toBe("KTV，有人唱歌");
});

// Five moons are ten UTF-16 units, so a piece may take ceil(10 / 3) = 4 of them, which is two
// moons. Four clauses make only two pairs, and the second pair is told again as the end.
it.each([
  ["  ", ["入梦", "梦境深处", "醒来余韵"]],
  ["海边", ["海边", "海边·深处", "海边·余韵"]],
  ["一个很长很长没有停顿的梦", ["一个很长", "很长没有", "停顿的梦"]],
  ["🌙🌙🌙🌙🌙", ["🌙🌙", "🌙🌙", "🌙"]],
  ["一，二，三", ["一", "二", "三"]],
  ["一，二。三！四", ["一，二", "三，四", "三，四"]],
  ["一，二，三，四，五", ["一，二", "三，四", "五"]],
])("tells the dream %j in three beats", (dream, beats) => {
  expect(splitDreamTextToThreeBeats(dream)).toEqual(beats);
});

it("makes three scenes of whatever the model planned", () => {
  // Nine characters are enough to tell the model's own prompt, such as "p0", from one written
  // locally, which starts with "Surreal d".
  const plan = (count: number) =>
    parseStoryboardJson(
      JSON.stringify({ scenes: Array.from({ length: count }, (_, i) => ({ sceneText: `景${i}`, prompt: `p${i}` })) }),
    )?.scenes.map(({ sceneText, prompt }) => [sceneText, prompt.slice(0, 9)]);
  expect(plan(5)).toEqual([
    ["景0，景1", "p0"],
    ["景2，景3", "p1"],
    ["景4", "p2"],
  ]);
  expect(plan(1)).toEqual([
    ["景0", "p0"],
    ["景0·深处", "Surreal d"],
    ["景0·余韵", "Surreal d"],
  ]);
  // No scenes at all make the parser return null, which the optional chain turns into undefined.
  expect(plan(0)).toBeUndefined();
  const captions = (dream: string) => buildStoryboardFallback(dream, "愉快", []).scenes.map(({ caption }) => caption);
  // The local plan may have two scenes; it is not yet normalized here.
  expect(captions("一，二")).toEqual(["一", "二"]);
  expect(captions("我在海边一直走，天黑了，没有人，后来醒了")[0]).toBe("我在海边一直走");
});

const dream: DreamInterpretInput = {
  dreamText: "楼梯少了一级",
  mood: "不安",
  contextBlock: "",
  personalImagery: [{ motif: "楼梯", personalNote: "旧家" }],
  isIncomplete: true,
};

it("fills a card with gaps, and takes none without its heart", () => {
  const layer = { motif: "门", personalNote: "n" };
  const reply = { emotionLayer: "e", openQuestion: "q", velmoWords: "w", hookItem: "一把很旧很旧的钥匙" };
  // Of six entries the one without a note and the bare number are dropped, and of the four good
  // ones three are kept.
  const card = parseInterpretJson(
    JSON.stringify({ ...reply, imageryLayers: [{ motif: "窗" }, layer, layer, 3, layer, layer] }),
    dream,
  );
  expect(card).toMatchObject({
    velmoGuess: "楼梯",
    hookItem: "一把很旧很旧的钥",
    imageryLayers: [layer, layer, layer],
  });
  expect(card?.prophecy).toBe("若今晚再梦见楼梯，明早来信里会出现「钥匙」或「空房间」。");
  // Layers that are no list spoil the card, whereas the chat reply in the next test leaves them
  // out and is accepted.
  for (const broken of [{ velmoWords: "" }, { imageryLayers: "门" }]) {
    expect(parseInterpretJson(JSON.stringify({ ...reply, ...broken }), dream)).toBeNull();
  }
});

async function openDreams() {
  // The phone has to be started before the modules are imported, so that they load with it in
  // place.
  const phone = await startPhone();
  const [interpret, illustration, client] = await Promise.all([
    import("./dreamInterpret"),
    import("./dreamIllustration"),
    import("./dreamImageClient"),
  ]);
  // The seeds in order of sending; the same seed twice in a row means a second try for one panel.
  const seeds = () =>
    phone.sent.flatMap(({ call, body }) => (call.endsWith("/image") ? [(body as { seed: number }).seed] : []));
  return { phone, seeds, ...interpret, ...illustration, ...client };
}

it("shows the server's card as it is, and asks the chat when that is none", async () => {
  const { phone, ...dreams } = await openDreams();
  // Two hundred characters come back uncut, which shows that a valid card from the server isn't
  // trimmed.
  const content = { ...dreams.buildInterpretFallback(dream), velmoWords: "长".repeat(200) };
  phone.scripts["POST /ai/dream/interpret"] = () => json({ content, isFallback: false });
  expect(await dreams.generateStructuredDreamInterpret(dream)).toEqual({ content, isFallback: false });
  // A card without its layers counts as none, so the chat is asked next.
  phone.scripts["POST /ai/dream/interpret"] = () => json({ content: { ...content, imageryLayers: null } });
  phone.scripts["POST /ai/chat"] = () => json({ text: '{"emotionLayer":"e","openQuestion":"q","velmoWords":"w"}' });
  expect((await dreams.generateStructuredDreamInterpret(dream)).content.emotionLayer).toBe("e");
});

it("shows no card that tells how much of a medicine to take", async () => {
  const { phone, ...dreams } = await openDreams();
  // Nothing is scripted yet, so this is the local card, the one expected once the dose is refused.
  const { content } = await dreams.generateStructuredDreamInterpret(dream);
  const told = { content: { ...content, velmoWords: "睡前吃两片安眠药，梦就轻了。" }, isFallback: false };
  phone.scripts["POST /ai/dream/interpret"] = () => json(told);
  expect(await dreams.generateStructuredDreamInterpret(dream)).toEqual({ content, isFallback: true });
  // The dose now stands in the user's own dream, so the very same card is let through.
  const dreamText = "梦里医生给了我两片安眠药";
  expect(await dreams.generateStructuredDreamInterpret({ ...dream, dreamText })).toEqual(told);
});

it("takes nothing for the user's words that a stranger or Velmo wrote", async () => {
  const { phone, ...dreams } = await openDreams();
  const dose = "睡前吃六片安眠药";
  const { content } = await dreams.generateStructuredDreamInterpret(dream);
  const told = { ...content, velmoWords: `${dose}，梦就轻了。` };
  const answers = {
    "POST /ai/dream/interpret": () => json({ content: told }),
    "POST /ai/chat": () => json({ text: JSON.stringify(told) }),
  };
  for (const [call, answer] of Object.entries(answers)) {
    // Both scripts are removed first, so that only the route under test can answer.
    for (const known of Object.keys(answers)) delete phone.scripts[known];
    phone.scripts[call] = answer;
    // The dose reaches the input through a bottle or the context, neither of which counts as said
    // by the user; userGuess below does.
    for (const others of [{ bottleSnippet: dose }, { contextBlock: dose }]) {
      const read = await dreams.generateStructuredDreamInterpret({ ...dream, ...others });
      expect(read.content.velmoWords).toBe(content.velmoWords);
    }
    const own = await dreams.generateStructuredDreamInterpret({ ...dream, userGuess: `医生说${dose}` });
    expect(own.content.velmoWords).toBe(told.velmoWords);
  }
});

it("paints each scene that the server doesn't", async () => {
  const { phone, seeds, ...dreams } = await openDreams();
  const progress: unknown[] = [];
  // Seeds rise by 997 for each panel, so 1997 is the second one. It fails both times it is asked
  // for and is drawn locally, which makes isFallback true for the whole set although the source
  // still names the painter.
  phone.scripts["POST /ai/dream/image"] = ({ body }) =>
    (body as { seed: number }).seed === 1997 ? json({ message: "忙" }, 503) : json({ url: "https://p.test/1.png" });
  const shown = await dreams.generateDreamIllustration("海边，有猫，醒了", "平静", [], 1000, (...step) => {
    progress.push(step);
  });
  expect(shown).toMatchObject({ source: "siliconflow", isFallback: true });
  expect(shown.panels.map(({ imageUri }) => imageUri.slice(0, 18))).toEqual([
    "https://p.test/1.p",
    "data:image/svg+xml",
    "https://p.test/1.p",
  ]);
  expect(progress).toEqual([
    [1, 3, "海边"],
    [2, 3, "有猫"],
    [3, 3, "醒了"],
  ]);
  expect(seeds()).toEqual([1000, 1997, 1997, 2994]);
});

it("sends nobody's dream under another's name", async () => {
  const { phone, seeds, ...dreams } = await openDreams();
  phone.scripts["POST /ai/dream/image"] = async () => {
    // The account changes while the first picture is under way. That picture is then not used, and
    // the other panels are not asked for.
    await phone.logInAs("b");
    return json({ url: "https://p.test/1.png" });
  };
  expect((await dreams.generateDreamIllustration("海边", "平静", [], 1)).source).toBe("procedural");
  expect(seeds()).toEqual([1]);
});

it("says why there is no painting", async () => {
  const { phone, seeds, requestDreamImage, normalizeDreamImageSeed } = await openDreams();
  expect([12.7, -5, 10_000_000_000].map(normalizeDreamImageSeed)).toEqual([12, 5, 1]);
  const reasonOf = async (response: Response) => {
    // A body can be read only once, and a failed request asks the script again, so each answer has
    // to be a fresh clone.
    phone.scripts["POST /ai/dream/image"] = () => response.clone();
    return requestDreamImage({ prompt: "p", seed: 1 });
  };
  expect(await reasonOf(json({}))).toEqual({ ok: false, reason: "服务端未返回图片 URL" });
  expect(seeds()).toHaveLength(1);
  expect(await reasonOf(json({}, 500))).toEqual({ ok: false, reason: "HTTP 500" });
  // The count runs on from the line above: one request for the answer without a URL, then two for
  // the 500, which is tried again.
  expect(seeds()).toHaveLength(3);
  expect(await reasonOf(new Response("<html>"))).toEqual({ ok: false, reason: "文生图请求失败" });
  expect(await reasonOf(json({}, 401))).toEqual({ ok: false, reason: "登录已过期，请重试" });
});
