import { UNOPENED, WHOLE_SETS } from "@tests/kits/unopened";
import { findUnused, readAssets, readPackages, readSources } from "@tests/kits/unused";
import { expect, it } from "vitest";

const sources = readSources();
const code = [...sources.values()].join("\n");

const placesOf = (names: Readonly<Record<string, string>>) =>
  Object.entries(names).flatMap(([path, list]) => list.split(" ").map((name) => `${path} ${name}`));
const unopened = Object.values(UNOPENED).flatMap(placesOf);

const isWhole = (path: string) => WHOLE_SETS.test(path);
/** Where the app, the server and each script begin; what may stay leads to its own parts. */
const isRoot = (path: string) =>
  /^(index|app\.config|server\/(main|sounds\/noises)|scripts\/(\w+\/index|\w+))\.ts$/.test(path) ||
  isWhole(path) ||
  unopened.some((place) => place.startsWith(`${path} `));
const { names, files } = findUnused(sources, [...sources.keys()].filter(isRoot));
// The simulated phone is there for tests.
const unused = names.filter((place) => !isWhole(place) && !place.startsWith("simulator/"));

it("keeps nothing that only tests ask for", () => {
  const left = unused.filter((place) => !unopened.includes(place));
  expect([...left, ...files]).toEqual([]);
});

it("calls nothing unopened that is in use by now, or gone", () => {
  expect(unopened.filter((place) => !unused.includes(place))).toEqual([]);
});

/** What the pictures of the app's icon and of Velmo were made from; those of the garden are named by kind and stage. */
const MADE_FROM = /^(art|garden)\//;

it("names every picture and sound", () => {
  const isNamed = (path: string) => code.includes(path.slice(path.lastIndexOf("/") + 1));
  expect(readAssets().filter((path) => !MADE_FROM.test(path) && !isNamed(path))).toEqual([]);
});

/** Packages that others ask for, or that are named on the command line. */
const NEEDED = {
  "@expo/metro-runtime": "the browser's build",
  "expo-system-ui": "the phone's dark frame",
  "html2canvas-pro": "react-native-view-shot, in a browser",
  node: "all scripts",
  "react-dom": "react-native-web",
  "react-native-web": "the browser's build",
};

it("brings no package that nothing uses", () => {
  const isUsed = (name: string) => new RegExp(`"${name}(/[^"]*)?"`).test(code);
  expect(readPackages().filter((name) => !isUsed(name))).toEqual(Object.keys(NEEDED));
});

it("gives no two files of a folder names that differ only in capitals: on a Mac one would be taken for the other", () => {
  const namesakes = new Map<string, Set<string>>();
  for (const path of sources.keys()) {
    const name = path.replace(/(?:\.\w+)+$/, "");
    const alike = namesakes.get(name.toLowerCase()) ?? new Set();
    namesakes.set(name.toLowerCase(), alike.add(name));
  }
  expect([...namesakes.values()].filter(({ size }) => size > 1)).toEqual([]);
});
