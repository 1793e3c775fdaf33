/*
 * Finds exports that nobody asks for and files that no import leads to, by matching the text of
 * the sources and not by parsing them. `readSources` gives a map from path to text, with paths
 * relative to the root, and `findUnused` resolves every import to a key of that map. It first
 * gathers the imports and re-exports of all files, then follows each imported name through the
 * files that hand it on, and judges the exports last. Tests are not among the sources, so what a
 * test alone uses counts as unused. The readers of assets and packages share nothing with this but
 * the root.
 */
import { readdirSync, readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

/**
 * Ends with a slash, because the folder names are put straight behind it.
 */
const root = fileURLToPath(new URL("../../", import.meta.url));
const ALIASES: readonly [string, string][] = ["src", "simulator", "server"].map((folder) => [
  folder === "src" ? "@/" : `@${folder}/`,
  `${folder}/`,
]);
/**
 * What may follow an import's path to make it a file. The empty end is for imports that name the
 * ending themselves.
 */
const ENDS = ["", ".ts", ".tsx", ".web.ts", ".web.tsx", ".android.ts", ".ios.ts", "/index.ts"];
/**
 * The first form is an import or export with `from`; the second is a bare `import "x"` or a call
 * `import("x")`, whose path lands in the fourth group. The part before `from` may run over several
 * lines but not over a quote or a semicolon, so a match can't begin in one statement and take its
 * path from a later one. Paths have to stand in double quotes.
 */
const IMPORT = /\b(import|export)\s+(?:type\s+)?([^"';]*?)\s*from\s*"([^"]+)"|\bimport\b(?:\s*\()?\s*"([^"]+)"/g;
/**
 * Anchored to the start of a line, so an indented declaration is not taken for an export of the
 * file.
 */
const DECLARED =
  /^export (default )?(?:async |abstract )*(?:const|let|function\*?|class|interface|type|enum) ([\w$]+)/gm;
/**
 * Lists of the file's own names. With `from` behind the brace it is a re-export, which `IMPORT`
 * handles.
 */
const LISTED = /^export (?:type )?\{([^}]*)\}(?!\s*from)/gm;

/** `a, type b as c` as pairs of what a name is there and here. */
const namesIn = (list = ""): [there: string, here: string][] =>
  list.split(",").flatMap((part) => {
    // `type b as c` gives `b` and `c`; a plain `a` gives `a` twice. The empty part behind a
    // trailing comma is dropped below.
    const [there, here = there] = part
      .trim()
      .replace(/^type /, "")
      .split(" as ");
    return there && here ? [[there, here]] : [];
  });

/** The texts of all files that the app, its server and its scripts are made of. */
export function readSources(): Map<string, string> {
  // Reading recursively also yields the folders themselves, which `isSource` sifts out because
  // they lack the ending.
  const paths = ["src", "simulator", "server", "scripts"].flatMap((folder) =>
    readdirSync(root + folder, { recursive: true, encoding: "utf8" }).map((path) => `${folder}/${path}`),
  );
  // Looks back from the ending: `a.ts` and `a.web.tsx` pass, `a.test.ts` and `a.d.ts` don't.
  const isSource = (path: string) => /(?<!\.test|\.d)\.tsx?$/.test(path);
  // The two files at the root are named by hand, since no folder above holds them. If one of them
  // can't be read, the whole call throws.
  return new Map(
    ["index.ts", "app.config.ts", ...paths.filter(isSource)].map((path) => [path, readFileSync(root + path, "utf8")]),
  );
}

/**
 * Paths are relative to `assets`. Folders are in the listing too, and requiring an ending drops
 * them: `icons/moon.png` would stay, `icons` would not.
 */
export const readAssets = (): string[] =>
  readdirSync(`${root}assets`, { recursive: true, encoding: "utf8" }).filter((path) => /\.\w+$/.test(path));

/**
 * Takes `dependencies` alone; what is needed for development only is left out.
 */
export const readPackages = (): string[] =>
  Object.keys(JSON.parse(readFileSync(`${root}package.json`, "utf8")).dependencies).sort();

/** What is exported and asked for by nobody, not even in its own file; and the files that no import leads to from `roots`. */
export function findUnused(sources: Map<string, string>, roots: readonly string[]) {
  // By file, the files that its imports and re-exports lead to; the walk from `roots` at the end
  // goes along these.
  const imports = new Map<string, Set<string>>();
  /** What a file only hands on: under which name, and from where. */
  const handedOn = new Map<string, { from: string; there: string; here: string }[]>();
  // Entries are path and name with a space between. It is both the result of `ask` and its memory
  // of where it has been.
  const asked = new Set<string>();
  // Only gathered at first: following a name needs `handedOn` of every file, which is complete
  // after the loop.
  const wishes: [path: string, name: string][] = [];

  // All files that an import may mean, as keys of `sources`. A package gives an empty list, and so
  // does an asset, which is no source. More than one file can come back: an import of the
  // clipboard means both `clipboard.ts` and `clipboard.web.ts`, and each of them counts as
  // reached.
  function filesOf(path: string, name: string): string[] {
    const [alias, folder] = ALIASES.find(([start]) => name.startsWith(start)) ?? [];
    if (!alias && !name.startsWith(".")) return [];
    // `join` resolves the dots, without which the path would match no key: `../c` asked for in
    // `src/a/b.ts` becomes `src/c`, and then `src/c.ts` or `src/c/index.ts`.
    const base = alias ? folder + name.slice(alias.length) : join(dirname(path), name);
    return ENDS.map((end) => base + end).filter((file) => sources.has(file));
  }

  for (const [path, code] of sources) {
    const reached = new Set<string>();
    imports.set(path, reached);
    const handsOn: { from: string; there: string; here: string }[] = [];
    handedOn.set(path, handsOn);
    for (const [, word, what = "", from, alone] of code.matchAll(IMPORT)) {
      const named = namesIn(what.match(/\{([\s\S]*)\}/)?.[1]);
      // What stands outside the braces: a default import's name, or `* as x`. Of `React, {
      // useState }` it leaves `React, `.
      const rest = what.replace(/\{[\s\S]*\}/, "");
      for (const file of filesOf(path, from ?? alone ?? "")) {
        reached.add(file);
        if (word === "export") {
          // Without braces it is `export *`, noted as a star on both sides.
          handsOn.push(
            ...(named.length ? named : [["*", "*"]]).map(([there = "", here = ""]) => ({ from: file, there, here })),
          );
        } else {
          // The name as the other file calls it, since that is the one to be looked up there; what
          // it is called here doesn't matter.
          wishes.push(...named.map(([there]): [string, string] => [file, there]));
          // Which names are used can't be told from a star, a bare import or an `import()`, so the
          // whole file counts as asked for.
          if (alone || /\*/.test(rest)) wishes.push([file, "*"]);
          else if (/\w/.test(rest)) wishes.push([file, "default"]);
        }
      }
    }
  }

  // Marks a name as asked for and follows it to where it comes from. If a file has `export { a as
  // b } from "./x"`, asking it for `b` asks `x` for `a`. Through an `export *` the name goes on
  // unchanged, and asking for the star asks for everything handed on.
  function ask(path: string, name: string): void {
    // Without this, two files that hand on to each other would call `ask` without end.
    if (asked.has(`${path} ${name}`)) return;
    asked.add(`${path} ${name}`);
    for (const { from, there, here } of handedOn.get(path) ?? []) {
      if (here === "*") ask(from, name);
      else if (here === name || name === "*") ask(from, there);
    }
  }
  // Imports alone set this going: a re-export that nobody imports doesn't make its source used.
  for (const [path, name] of wishes) ask(path, name);

  const names = [...sources].flatMap(([path, code]) => {
    // A default export goes by `default`, as the wishes for it do, whatever its own name is.
    const declared = [...code.matchAll(DECLARED)].map(([, isDefault, name = ""]) => (isDefault ? "default" : name));
    const listed = [...code.matchAll(LISTED)].flatMap(([, list]) => namesIn(list).map(([, here]) => here));
    // Splitting gives one piece more than there are mentions: the export alone gives two, and a
    // further mention in the same file gives three, which counts as use. The text isn't parsed, so
    // a mention in a comment counts as well.
    const isUsed = (name: string) =>
      asked.has(`${path} ${name}`) || asked.has(`${path} *`) || code.split(new RegExp(`\\b${name}\\b`)).length > 2;
    // The set takes out repeats, such as a type and a constant of one name or the overloads of a
    // function.
    return [...new Set([...declared, ...listed])].filter((name) => !isUsed(name)).map((name) => `${path} ${name}`);
  });

  // Grows while it is being walked: a set's loop also visits what is added on the way, and each
  // file once, so it ends when nothing new is reached, even where imports go in circles.
  const reached = new Set(roots);
  for (const path of reached) for (const next of imports.get(path) ?? []) reached.add(next);
  return { names, files: [...sources.keys()].filter((path) => !reached.has(path)) };
}
