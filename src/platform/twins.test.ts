import { readdirSync, readFileSync } from "node:fs";
import { expect, it } from "vitest";

const folder = new URL("./", import.meta.url);
const twins = readdirSync(folder).filter((name) => /\.web\.tsx?$/.test(name));

/** What a file offers at run time; a name that only one twin has fails on the other platform, and no type check sees it. */
const offers = (name: string) =>
  [...readFileSync(new URL(name, folder), "utf8").matchAll(/^export (?:async )?(?:const|function|class) (\w+)/gm)]
    .map(([, exported]) => exported)
    .sort();

// The bundler goes through the endings first: beside `x.ts`, a twin named `x.web.tsx` would never be found.
it.each(twins)("%s offers what the phone's file of the same ending offers", (name) => {
  expect(offers(name)).toEqual(offers(name.replace(".web.", ".")));
});
