/*
 * Checks the social feature's pure rules: picture references, stripping photos of their notes,
 * reading bottles and posts, following, squads and the dates of nights. Inputs are built by hand,
 * down to the single bytes of tiny picture files, and compared with exact results. No server takes
 * part. Tests that swap the global `URL` or the clock rely on the shared `afterEach` to put them
 * back.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { URL as PhoneUrl } from "whatwg-url-minimum";
import { normalizeBottleServer } from "./api/bottleApi";
import { toCanonicalNightDate } from "./nights/nightDate";
import { adaptRemotePost } from "./posts/discoverPost";
import { followCountsFromToggle, patchAuthorFollow } from "./posts/follow";
import { normalizeFeedImageReference, resolveFeedImages } from "./posts/imageReferences";
import { withoutOrigin } from "./posts/pictureBytes";
import { createLocalSquad, pickMembers, rebuildLocalStats } from "./squad/localSquad";
import { readSquad } from "./squad/readSquad";
import { getSquadWeeklySummary, mondayOf, previewLeaderboard, rankSquad, splitPool } from "./squad/squadRules";

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// The same table runs against two URL classes, since a phone's may parse otherwise than a
// browser's and the references must come out alike.
describe.each([
  ["a browser's", URL],
  ["a phone's", PhoneUrl],
])("a picture's reference, by %s addresses", (_, Address) => {
  it.each<[string, string | undefined]>([
    ["uploads/a.png", "/uploads/a.png"],
    [" /uploads/a/b.png?x=../y ", "/uploads/a/b.png?x=../y"],
    ["/uploads/.../a.png", "/uploads/.../a.png"],
    ["/uploads/../a.png", undefined],
    ["/uploads/%2E./a.png", undefined],
    ["/uploads/a%2fb.png", undefined],
    ["/uploads/a%5Cb.png", undefined],
    ["/uploads/", undefined],
    ["/uploads//a.png", undefined],
    ["/uploads/a.png#x", undefined],
    ["/Uploads/a.png", undefined],
    ["/other/a.png", undefined],
    ["http://X.cn/图.png", "https://x.cn/%E5%9B%BE.png"],
    ["//x.cn", "https://x.cn/"],
    ["/https://x.cn/a@b", "https://x.cn/a@b"],
    ["https://anna@x.cn/a.png", undefined],
    ["https://x.cn/a b", undefined],
    ["https://x.cn\\a", undefined],
    ["https://", undefined],
    ["https://x.cn:99999/", undefined],
    ["ftp://x.cn/a", undefined],
    ["javascript:alert(1)", undefined],
    [`https://x.cn/${"a".repeat(2035)}`, `https://x.cn/${"a".repeat(2035)}`],
    [`https://x.cn/${"a".repeat(2036)}`, undefined],
  ])("%s", (text, reference) => {
    // The code under test looks `URL` up when it is called, so replacing the global is enough.
    vi.stubGlobal("URL", Address);
    expect(normalizeFeedImageReference(text)).toBe(reference);
  });
});

it("shows only what it can reach", () => {
  // No server stands behind this test: a path of its own leads nowhere.
  expect(resolveFeedImages([1, "/uploads/a.png", "//x.cn/a.png"])).toEqual([{ uri: "https://x.cn/a.png" }]);
  // A lone address isn't a list, and so gives no pictures.
  expect(resolveFeedImages("https://x.cn/a.png")).toEqual([]);
});

/**
 * Latin-1 makes one byte of each character, so texts and byte lists can be mixed freely.
 */
const bytes = (...parts: (string | number[])[]) =>
  Buffer.concat(parts.map((part) => Buffer.from(part as string, "latin1")));
/**
 * A JPEG segment's length is big-endian and counts its own two bytes, but not the two of the
 * marker.
 */
const segment = (type: number, ...parts: (string | number[])[]) => {
  const content = bytes(...parts);
  return [0xff, type, (content.length + 2) >> 8, (content.length + 2) & 255, ...content];
};
/**
 * The length fits into one byte, so contents must stay below 256. The cleaner doesn't check the
 * checksum, so any four bytes will do.
 */
const chunk = (name: string, content: string) =>
  bytes([0, 0, 0, content.length], name, content, "crc!").toString("latin1");
/**
 * Little-endian, unlike the PNG chunk. Contents need an even length here, as no padding byte is
 * added.
 */
const riff = (name: string, content: string) => bytes(name, [content.length, 0, 0, 0], content).toString("latin1");

it("tells nobody where a photo was taken, and keeps its colours and how it is turned", () => {
  // Two entries, the second of which says "turned by 90°": little-endian, as many cameras write it.
  const tiff = bytes(
    "II*\0",
    [8, 0, 0, 0, 2, 0],
    [0x25, 0x88, 4, 0, 1, 0, 0, 0, 9, 9, 9, 9],
    [0x12, 1, 3, 0, 1, 0, 0, 0, 6, 0, 0, 0],
  );
  // The extra 0xff in front is a fill byte, which the cleaner has to step over before it finds the
  // marker.
  const exif = [0xff, ...segment(0xe1, "Exif\0\0", [...tiff], "GPS 31.2")];
  const colours = segment(0xe2, "ICC_PROFILE\0sRGB");
  // 0xff followed by 0 is picture data and mustn't be taken for the end; only 0xff 0xd9 closes the
  // picture, and "GPS film" behind it has to go.
  const scan = [...segment(0xda, [1, 2]), 7, 0xff, 0, 7, 0xff, 0xd9];
  const photo = bytes(
    [0xff, 0xd8],
    exif,
    segment(0xe1, "http://ns.adobe.com/xap/1.0/ GPS"),
    colours,
    segment(0xfe, "GPS"),
    scan,
    "GPS film",
  );
  const clean = withoutOrigin(new Uint8Array(photo));
  expect(clean.mimeType).toBe("image/jpeg");
  // The old notes are replaced by a new big-endian block that holds one entry, the orientation 6.
  // It is expected right behind the two opening bytes, before the colours.
  const turned = segment(0xe1, "Exif\0\0MM\0*", [0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0, 0, 0, 0, 0]);
  expect(Buffer.from(clean.bytes)).toEqual(bytes([0xff, 0xd8], turned, colours, scan));

  const png = (notes: string) =>
    bytes([0x89], "PNG\r\n\x1a\n", chunk("IHDR", "13"), notes, chunk("IDAT", "x"), chunk("IEND", ""));
  const cleanPng = withoutOrigin(png(chunk("eXIf", "GPS") + chunk("iTXt", "GPS")));
  expect(Buffer.from(cleanPng.bytes)).toEqual(png(""));

  // The size in the head counts what follows it: 4 for "WEBP", 12 for VP8X and 10 for "VP8 " make
  // the 26 expected once the notes are gone. The flags must lose the bits that announce them: 0x3c
  // without 0x0c is 0x30.
  const webp = (size: number, flags: string, notes: string) =>
    bytes("RIFF", [size, 0, 0, 0], "WEBP", riff("VP8X", flags), riff("VP8 ", "ab"), notes);
  const cleanWebp = withoutOrigin(webp(46, "\x3c...", riff("EXIF", "GPS.") + riff("XMP ", "GPS.")));
  expect(Buffer.from(cleanWebp.bytes)).toEqual(webp(26, "\x30...", ""));

  const colour = [0, 0, 0, 9, 9, 9];
  // The picture's data holds 0x21 0xfe, the very bytes that open a comment. They lie inside a
  // counted block, so the cleaner must jump over them and not cut there. The NETSCAPE block has to
  // stay, or the film would lose its repeating.
  const film = (notes: (string | number[])[]) =>
    bytes(
      ...["GIF89a", [1, 0, 1, 0, 0x80, 0, 0], colour, [0x21, 0xff, 11], "NETSCAPE2.0", [3, 1, 0, 0, 0]],
      ...notes,
      ...[[0x21, 0xf9, 4, 0, 0, 0, 0, 0], [0x2c, 0, 0, 0, 0, 1, 0, 1, 0, 0x80], colour, [2, 2, 0x21, 0xfe, 0], ";"],
    );
  const places = [[0x21, 0xfe, 3], "GPS", [0], [0x21, 0xff, 11], "XMP DataXMP", [3], "GPS", [0]];
  expect(Buffer.from(withoutOrigin(film(places)).bytes)).toEqual(film([]));

  // A form that isn't understood isn't clean.
  expect(withoutOrigin(bytes([0, 0, 0, 24], "ftypheic", "GPS")).mimeType).toBeUndefined();

  // Nine bytes end inside the first segment, whose stated length reaches far beyond them. The
  // cleaner must neither throw nor return more than it was given.
  const cut = withoutOrigin(photo.subarray(0, 9));
  expect(cut.bytes.length).toBeLessThan(10);
});

it("reads bottles under both names of each field, and takes one without a name for none", () => {
  const sent = { id: "b", sender_id: 7, mood_tags: ["平静", 1], created_at: "2026-06-08T00:00:00Z", reply_count: 2 };
  const bottle = { id: "b", senderId: "7", content: "", moodTags: ["平静"], bottleType: "random", status: "floating" };
  expect(normalizeBottleServer(sent)).toEqual({ ...bottle, createdAt: sent.created_at, replyCount: 2 });
  // Only a text counts as an id, so the number 7 is refused like a missing one.
  expect([{ id: 7 }, {}, null].map(normalizeBottleServer)).toEqual([null, null, null]);
});

// Shares are whole and add up to the pool. For 50, 30, 25 and 15 the exact ones are 208.33, 125,
// 104.17 and 62.5: rounded down they make 499, and the last one goes to the 62.5. Counts of zero
// must give zeros, not a division by zero.
it.each<[counts: number[], shares: number[]]>([
  [
    [40, 40, 40],
    [167, 167, 166],
  ],
  [
    [60, 40, 20],
    [250, 167, 83],
  ],
  [
    [50, 30, 25, 15],
    [208, 125, 104, 63],
  ],
  [
    [80, 20, 20],
    [333, 84, 83],
  ],
  [
    [120, 0],
    [500, 0],
  ],
  [
    [0, 0],
    [0, 0],
  ],
])("shares 500 among %s", (counts, shares) => {
  expect(splitPool(counts, 500)).toEqual(shares);
});

it("opens the pool at 120, and ranks equals as they stood", () => {
  const ranked = (...counts: number[]) => rankSquad(counts.map((contributionCount, id) => ({ id, contributionCount })));
  const rows = (squad: ReturnType<typeof ranked>) =>
    squad.leaderboard.map((row) => [row.id, row.rank, row.estimatedSe]);
  // 119 nights leave the pool shut and every estimate at 0; 120 open it. The two with 10 get
  // different ranks, in the order they came in, and 42 and 41 since 500 can't be split evenly.
  expect(rows(ranked(10, 100, 9))).toEqual([[1, 1, 0], [0, 2, 0], [2, 3, 0]]); // biome-ignore format: a table
  expect(rows(ranked(10, 100, 10))).toEqual([[1, 1, 417], [0, 2, 42], [2, 3, 41]]); // biome-ignore format: a table
});

// Pins the actual names, so a change to the hash, the pool's order or the picking shows up here.
it("makes up the same three members for a sleep type and week", () => {
  const names = pickMembers("浅睡易醒型", "2026-12-14").map(({ id, alias }) => `${id} ${alias}`);
  expect(names).toEqual(["anon_2026-12-14_0 夜航员", "anon_2026-12-14_1 云朵来信", "anon_2026-12-14_2 潮汐同路人"]);
});

it("counts in a circle of its own, and reads one that the server hardly describes", () => {
  const squad = createLocalSquad("早醒型", "onset", "2026-06-08");
  const shared = rebuildLocalStats({
    ...squad,
    userCheckInDates: ["2026-06-08", "2026-06-09"],
    feedDates: ["2026-06-09"],
  });
  // Two nights and one post make 3, and the three invented members add nothing. The user ranks
  // first among four, but earns nothing while the pool is shut.
  expect(getSquadWeeklySummary(shared)).toMatchObject({
    myCount: 3,
    squadNights: 3,
    myRank: 1,
    memberCount: 4,
    estimatedSe: 0,
  });
  expect(shared).toMatchObject({ poolProgress: 3, poolOpened: false, anonCheckIns: 0 });

  // The sums aren't sent and have to be worked out: 118 anonymous check-ins and the user's two
  // dates make 120, just enough to open the pool. The label sent gives way to the app's own.
  const sent = { id: "7", sleepType: "早醒型", weekKey: "2026-06-08", joinedAt: "2026-06-08T00:00:00Z" };
  const told = readSquad({
    ...sent,
    label: "x",
    members: [{ id: "a" }],
    anonCheckIns: 118,
    userCheckInDates: ["2026-06-08", "2026-06-09"],
  });
  expect(told).toMatchObject({
    label: "眠友圈",
    memberCount: 2,
    myCount: 2,
    totalContributions: 120,
    poolProgress: 100,
    poolOpened: true,
    myRank: null,
    leaderboard: [],
  });
});

it("shows the first fifteen, and the user wherever he stands", () => {
  const rows = Array.from({ length: 20 }, (_, index) => ({ id: String(index), isMe: index === 19 })) as never[];
  expect(previewLeaderboard(rows)).toHaveLength(16);
  expect(previewLeaderboard(rows).at(-1)).toBe(rows[19]);
  // Here the user is the fifteenth, already within the preview, and mustn't be added twice.
  expect(previewLeaderboard(rows.slice(5))).toHaveLength(15);
});

// A Sunday belongs to the Monday six days before it, and a week may begin in the old year.
it.each([
  ["2026-06-08", "2026-06-08"],
  ["2026-06-14", "2026-06-08"],
  ["2026-06-15", "2026-06-15"],
  ["2027-01-01", "2026-12-28"],
])("begins the week of %s on %s", (date, monday) => {
  expect(mondayOf(date)).toBe(monday);
});

// A date without a year takes the latest fitting one, up to a day ahead: on January 1, "01-02" is
// tomorrow but "01-03" is last year's. Known nights decide otherwise, by nearness: on 2025-09-03
// the March 5 behind is 182 days off and the one ahead 183.
it.each<[unknown, string | null, string?, string[]?]>([
  ["2024-02-29", "2024-02-29"],
  ["2026-02-29", null],
  ["2026-13-01", null],
  ["2-29", "2024-02-29", "2026-06-08"],
  ["2-30", null],
  ["12-31", "2025-12-31", "2026-01-01"],
  ["01-02", "2026-01-02", "2026-01-01"],
  ["01-03", "2025-01-03", "2026-01-01"],
  ["3-5", "2025-03-05", "2025-09-03", ["2026-03-05", "2025-03-05"]],
  ["3-5", "2026-03-05", "2025-09-05", ["2025-03-05", "2026-03-05"]],
  ["3/5", null],
  [" 3-5", null],
  ["2026-3-05", null],
  [35, null],
])("takes the night %s for %s", (text, date, today = "2026-06-08", knownNightDates = []) => {
  // Without a zone the time is read as local, so the reference falls on `today` wherever the test
  // runs.
  const referenceDate = new Date(`${today}T10:00:00`);
  expect(toCanonicalNightDate(text, { referenceDate, knownNightDates })).toBe(date);
});

describe("a post", () => {
  const me = { avatar: "🦊", gender: "female", nickname: "小夜", sleepType: "早醒型", bio: "" } as const;

  it("is read under both names of each field", () => {
    const sent = {
      id: "abc",
      user_id: "u12345",
      type: "check_in",
      created_at: "2026-03-05T09:00:00+08:00",
      like_count: "3",
      liked_by_me: true,
    };
    const post = adaptRemotePost({
      ...sent,
      content_json: { content: `早${"\n \n".repeat(250)}安`, sleepScore: 80, badge: "评分 80", images: ["//x.cn/a"] },
    });
    // The id depends on the hash of "abc": (97 × 31 + 98) × 31 + 99 = 96354.
    expect(post).toMatchObject({
      id: 96354,
      remoteId: "abc",
      authorId: "u12345",
      ownedByMe: false,
      type: "checkin",
      badgeStyle: "checkin",
    });
    expect(post).toMatchObject({
      name: "用户2345",
      sleepType: "真实用户",
      mood: "平静",
      time: "3月5日",
      likes: 3,
      liked: true,
    });
    expect(post).toMatchObject({
      content: "早\n\n安",
      sleepScore: 80,
      images: [{ uri: "https://x.cn/a" }],
      comments: [],
    });
  });

  it("shows its author as he is known here", () => {
    expect(adaptRemotePost({ id: 1, authorNickname: "x" }, me)).toMatchObject({
      id: 49,
      ownedByMe: true,
      name: "小夜",
      avatarEmoji: "🦊",
      mood: "energetic",
      time: "刚刚",
    });
    // With neither id nor hash to go by, the post's id is the clock's time, held at 5 here.
    vi.useFakeTimers({ now: 5 });
    expect(adaptRemotePost({})).toMatchObject({
      id: 5,
      remoteId: undefined,
      name: "真实用户",
      type: "mood",
      badgeStyle: "",
    });
  });

  it("follows its author, however often it is told so", () => {
    const post = { authorId: "a", followed: false, followers: 0, following: 2 };
    const followed = patchAuthorFollow(post, "a", true);
    expect(followed).toMatchObject({ followed: true, followers: 1 });
    expect(patchAuthorFollow(followed, "a", true)).toMatchObject({ followers: 1 });
    expect(patchAuthorFollow({ ...post, followed: true }, "a", false)).toMatchObject({ followers: 0 });
    // Counts from the server win even when they are 0 or contradict the change.
    expect(patchAuthorFollow(post, "a", true, { followers: 0, following: 5 })).toMatchObject({
      followers: 0,
      following: 5,
    });
    // `toBe` asks for the same object: a post by someone else isn't copied.
    expect(patchAuthorFollow(post, "b", true)).toBe(post);
    expect(followCountsFromToggle({ followers: null, follower_count: 7, following: "12" })).toEqual({ followers: 7 });
  });
});
