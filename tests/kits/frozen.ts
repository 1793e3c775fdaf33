import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { parseSync, types as t } from "@babel/core";

/**
 * What the compiler keeps for ever: a call is made only once as long as nothing that it is given can change, also when
 * its answer hangs on the clock, on a store or on a module's own state. Calls are followed by their names, and no further.
 */
const src = fileURLToPath(new URL("../../src/", import.meta.url));
const ENDINGS = [".ts", ".tsx", "/index.ts"];
/** State that is filled before anything is drawn. */
const SETTLED = ["loaders"];

interface Elsewhere {
  file: string;
  name: string;
}
/** What a file knows by each name: a function, a constant's value, a whole `let`, or where it is imported from. */
type Names = Map<string, t.Node | Elsewhere>;

const modules = new Map<string, Names>();

function fileOf(from: string, source: string): string | undefined {
  const base = source.startsWith("@/") ? source.slice(2) : source.startsWith(".") && join(from, "..", source);
  return base ? ENDINGS.map((ending) => base + ending).find((path) => existsSync(src + path)) : undefined;
}

const nameOf = (node: t.Identifier | t.StringLiteral) => (t.isIdentifier(node) ? node.name : node.value);

function readNames(file: string): Names {
  const names: Names = new Map();
  const parserOpts = { plugins: ["typescript" as const, "jsx" as const] };
  const ast = parseSync(readFileSync(src + file, "utf8"), { babelrc: false, configFile: false, parserOpts });
  for (const statement of t.isFile(ast) ? ast.program.body : []) {
    const from = "source" in statement && statement.source ? fileOf(file, statement.source.value) : undefined;
    const declared = t.isExportNamedDeclaration(statement) ? statement.declaration : statement;
    if (t.isFunctionDeclaration(declared) && declared.id) names.set(declared.id.name, declared);
    if (t.isVariableDeclaration(declared)) {
      for (const { id, init } of declared.declarations) {
        if (t.isIdentifier(id) && init) names.set(id.name, declared.kind === "let" ? declared : init);
      }
    }
    if (!from) continue;
    if (t.isExportAllDeclaration(statement)) names.set(`* ${from}`, { file: from, name: "*" });
    else if ("specifiers" in statement) {
      for (const one of statement.specifiers ?? []) {
        if (t.isImportSpecifier(one)) names.set(one.local.name, { file: from, name: nameOf(one.imported) });
        if (t.isExportSpecifier(one)) names.set(nameOf(one.exported), { file: from, name: one.local.name });
      }
    }
  }
  return names;
}

function namesOf(file: string): Names {
  const names = modules.get(file) ?? readNames(file);
  modules.set(file, names);
  return names;
}

/** Where a name was given, and to what. */
function find(file: string, name: string): { file: string; node: t.Node } | undefined {
  const found = namesOf(file).get(name);
  if (found) return "file" in found ? find(found.file, found.name) : { file, node: found };
  for (const other of namesOf(file).values()) {
    const further = "file" in other && other.name === "*" ? find(other.file, name) : undefined;
    if (further) return further;
  }
  return undefined;
}

/** The clock itself, chance, or a store. */
function movesAlone(file: string, node: t.Node): boolean {
  if (t.isNewExpression(node)) return t.isIdentifier(node.callee, { name: "Date" }) && !node.arguments.length;
  if (!t.isCallExpression(node) || !t.isMemberExpression(node.callee)) return false;
  const { object, property } = node.callee;
  if (!t.isIdentifier(object) || !t.isIdentifier(property)) return false;
  if (["Date.now", "performance.now", "Math.random"].includes(`${object.name}.${property.name}`)) return true;
  const store = property.name === "get" ? find(file, object.name)?.node : undefined;
  return t.isCallExpression(store) && t.isIdentifier(store.callee) && store.callee.name.startsWith("createStored");
}

/** What a module changes while it runs. */
function isState(file: string, name: string): boolean {
  const node = SETTLED.includes(name) ? undefined : namesOf(file).get(name);
  if (!node || "file" in node) return false;
  const isList = t.isNewExpression(node) && t.isIdentifier(node.callee) && /^(?:Map|Set)$/.test(node.callee.name);
  return isList || t.isVariableDeclaration(node);
}

/** What moves, and the argument that would keep it away from the call; -1 where none does. */
type Tell = (what: string, unless: number) => void;

/** Goes through what runs together with `root`, which may be the default of one of the parameters. */
function scan(file: string, root: t.Node, tell: Tell, params: t.Node[] = [], isDefaultOf = -1): void {
  const atOnce = new Set<t.Node>();
  const labels = new Set<t.Node>();
  const optional = params.map((param) => (t.isIdentifier(param) && param.optional ? param.name : ""));
  t.traverseFast(root, (node) => {
    if (t.isFunction(node) && !atOnce.has(node)) return t.traverseFast.skip;
    if (t.isMemberExpression(node) && !node.computed) labels.add(node.property);
    if (t.isObjectProperty(node) && !node.computed) labels.add(node.key);
    if (t.isIdentifier(node) && !labels.has(node) && isState(file, node.name)) tell(node.name, isDefaultOf);
    if (movesAlone(file, node)) tell("a time or a store", isDefaultOf);
    if (!t.isCallExpression(node)) return;
    const { callee, arguments: given } = node;
    if (t.isMemberExpression(callee)) for (const one of given) atOnce.add(one);
    if (!t.isIdentifier(callee)) return;
    for (const gap of gapsOf(file, callee.name)) {
      const passedOn = given[gap];
      const from = t.isIdentifier(passedOn) ? optional.indexOf(passedOn.name) : -1;
      if (!passedOn || from >= 0) tell(callee.name, passedOn ? from : isDefaultOf);
    }
  });
}

const known = new Map<t.Node, Set<number>>();

/** The arguments without which a call hangs on what moves; -1 where it always does. */
function gapsOf(file: string, name: string): Set<number> {
  const found = find(file, name);
  if (!t.isFunction(found?.node)) return new Set();
  const gaps = known.get(found.node) ?? new Set();
  if (known.has(found.node)) return gaps;
  known.set(found.node, gaps);
  const { params, body } = found.node;
  const tell: Tell = (_, unless) => gaps.add(unless);
  for (const [index, param] of params.entries()) {
    if (t.isAssignmentPattern(param)) scan(found.file, param.right, tell, [], index);
  }
  scan(found.file, body, tell, params);
  return gaps;
}

/** The part of a compiled component that runs once. */
const isKeptForEver = (node: t.Node): node is t.IfStatement =>
  t.isIfStatement(node) &&
  t.isBinaryExpression(node.test, { operator: "===" }) &&
  t.isCallExpression(node.test.right) &&
  t.isStringLiteral(node.test.right.arguments[0], { value: "react.memo_cache_sentinel" });

/** What a compiled file reads only once, and shows for ever. */
export function findFrozen(file: string, compiled: t.Node): string[] {
  const frozen = new Set<string>();
  t.traverseFast(compiled, (node) => {
    if (isKeptForEver(node)) scan(file, node.consequent, (what) => frozen.add(`${file}: keeps ${what} for ever`));
  });
  return [...frozen];
}
