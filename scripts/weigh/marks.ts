import { createHash } from "node:crypto";
import { closeSync, existsSync, openSync, readdirSync, readFileSync, readSync, writeFileSync } from "node:fs";
import { join, relative } from "node:path";
import { build, type Plugin } from "esbuild";
import { minify, transformSync } from "rolldown/utils";
import { EARS, type EarName } from "./ears";

/** One that learns, and what it learns from. */
export interface Ear {
  name: EarName;
  /** The files that it writes. */
  tables: readonly string[];
  /** Those of others with which it listens while it learns. */
  listensWith: readonly string[];
  /** Tells its sentences, its rules and the names that it reads from any others. */
  lessons: string;
}

/** A table that is only read stands for itself, whatever its numbers are. */
const READ = "read:";
const TABLE = /eights\.ts$/;
/** Nets read her answers by name: new ones teach them nothing before a sentence ends on them. */
const READ_BY_NAME = /answers\/menu\.ts$/;

/** Nothing is worked out here, so that a value which a learner doesn't need is left out, however it would come about. */
const STATEMENT = /^(export )?const (\w+) = (.*?);(?=\n[a-z/(]|\n*(?!.))/gms;
const unworked = (code: string): string =>
  code.replace(STATEMENT, (_, start = "", name, value) => `${start}const ${name} = () => (${value});`);

function readRules(path: string): string {
  const source = readFileSync(path, "utf8");
  if (!TABLE.test(path) && !READ_BY_NAME.test(path)) return unworked(transformSync(path, source).code);
  const names = source.match(/(?<=^export const )\w+/gm) ?? [];
  const place = READ + relative(process.cwd(), path);
  return names.map((name) => `export const ${name} = "${place}";`).join("\n");
}

const rules: Plugin = {
  name: "rules",
  setup({ onLoad }) {
    onLoad({ filter: /\.ts$/ }, ({ path }) => ({ contents: readRules(path) }));
  },
};

const HERE = "scripts/weigh";
const learners: Plugin = {
  name: "learners",
  setup({ onResolve, onLoad }) {
    onResolve({ filter: /^learner:/ }, ({ path }) => ({ path: path.slice("learner:".length), namespace: "learner" }));
    onLoad({ filter: /./, namespace: "learner" }, ({ path }) => ({
      contents: `export { weigh${path[0]!.toUpperCase()}${path.slice(1)} } from "./${path}"`,
      resolveDir: join(process.cwd(), HERE),
    }));
  },
};

/** What each learner really does: without comments, names of its own, and all that only others do. */
async function readCode(names: readonly string[]): Promise<string[]> {
  const { outputFiles } = await build({
    entryPoints: names.map((name) => ({ in: `learner:${name}`, out: name })),
    outdir: ".",
    bundle: true,
    write: false,
    platform: "neutral",
    external: ["node:*"],
    format: "esm",
    charset: "utf8",
    plugins: [learners, rules],
  });
  // The bundler would give short names by how often each letter stands in the others.
  const codes = outputFiles.map(({ path, text }) => minify(path, text, { module: true, mangle: { toplevel: true } }));
  return (await Promise.all(codes)).map(({ code }) => code);
}

/** Whether the code may put this path together. */
function findPaths(code: string, paths: readonly string[]): string[] {
  const parts = new Set(code.match(/\w[\w/.]*|\.\w+/g)?.filter((part) => part.length > 2));
  const isMade = (path: string): boolean =>
    !path ||
    Array.from(path, (_, at) => at + 1).some((end) => parts.has(path.slice(0, end)) && isMade(path.slice(end)));
  return paths.filter(isMade);
}

const SHORTENED = 16;
const hash = (parts: readonly string[]): string =>
  createHash("sha256").update(parts.join("\n")).digest("hex").slice(0, SHORTENED);

const part = Buffer.alloc(2 ** 20);
/** Part by part: to make room for whole lists takes longer than to read them. */
function hashFile(path: string): string {
  const sum = createHash("sha256");
  const file = openSync(path, "r");
  for (let size = readSync(file, part); size; size = readSync(file, part)) sum.update(part.subarray(0, size));
  closeSync(file);
  return sum.digest("hex");
}

/** All ears, those that take the longest first. */
export async function readEars(): Promise<Ear[]> {
  const names = Object.keys(EARS) as EarName[];
  const codes = await readCode(names);
  const files = readdirSync("src", { recursive: true, encoding: "utf8" }).toSorted();
  const lists = files.filter((path) => path.endsWith(".tsv")).map((path) => `src/${path}`);
  const hashes = new Map(lists.map((path) => [path, hashFile(path)]));
  return codes.map((code, at) => {
    const tables = [...new Set(code.match(/(?<=["'`])src\/[\w/]+eights\.ts/g))];
    const read = [...new Set(code.match(/(?<=read:)src\/[\w/]+eights\.ts/g))];
    // Who leaves something out, to measure, hasn't learnt everything.
    const settings = (code.match(/(?<=process\.env\.)\w+/g) ?? []).flatMap((name) => process.env[name] ?? []);
    return {
      name: names[at]!,
      tables,
      listensWith: read.filter((path) => !tables.includes(path)),
      lessons: hash([code, ...settings, ...findPaths(code, lists).map((path) => hashes.get(path)!)]),
    };
  });
}

const HEAD = "// Written by scripts/weigh: change the sentences it learns from, not this.\n";
const MARK = /^\/\/ Learnt from (\w+)\n/m;
const readMark = (path: string): string => (existsSync(path) && MARK.exec(readFileSync(path, "utf8"))?.[1]) || "";

/** What its tables would be learnt from now. Of those that it listens with only the marks count: their numbers say no more. */
const markOf = ({ lessons, listensWith }: Ear): string => hash([lessons, ...listensWith.map(readMark)]);

/** Writes a text into a table, with its mark in place of any older one. */
export const markingTables = (ear: Ear): ((path: string, text: string) => void) => {
  const mark = markOf(ear);
  return (path, text) =>
    writeFileSync(path, `${HEAD}// Learnt from ${mark}\n${text.replace(HEAD, "").replace(MARK, "")}`);
};

export const listensWithAny = (ear: Ear, others: readonly Ear[]): boolean =>
  others.some(({ tables }) => tables.some((path) => ear.listensWith.includes(path)));

/** Those whose tables were learnt from anything else than what they would learn from now, and all that listen with them. */
export function findStale(ears: readonly Ear[]): Ear[] {
  const stale = ears.filter((ear) => ear.tables.some((path) => readMark(path) !== markOf(ear)));
  return ears.filter((ear) => stale.includes(ear) || listensWithAny(ear, stale));
}
