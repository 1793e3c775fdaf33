import type { ComponentType } from "react";
import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";

/**
 * Every page of the app by its name, with what it is told at its opening. A feature adds its own beside its `pages`:
 * `declare module "@/ui/pages" { interface Pages { garden: { seedId?: string } } }`, or `undefined` for one that needs
 * nothing.
 */
// biome-ignore lint/suspicious/noEmptyInterface: the features fill it
export interface Pages {}

export type PageName = keyof Pages;
/** What the page is told; a value may be left out when all of it may. */
type Told<N extends PageName> = Pages[N] extends undefined
  ? []
  : Partial<Pages[N]> extends Pages[N]
    ? [told?: Pages[N]]
    : [told: Pages[N]];

/** A page stays mounted once it was opened, and hidden while it is not `visible`: what was typed is still there. */
export type PageProps<N extends PageName> = { visible: boolean; onClose: () => void } & (Pages[N] extends undefined
  ? unknown
  : Pages[N]);

/** How a page is loaded: at its first opening, so that the start stays light. */
type LoadPage<N extends PageName> = () => Promise<{ default: ComponentType<PageProps<N>> }>;

declare module "@/core/feature" {
  interface Feature {
    pages?: { [N in PageName]?: LoadPage<N> };
  }
}

export interface OpenedPage {
  readonly name: string;
  readonly told: object | undefined;
  readonly isOpen: boolean;
}

const log = createLog("pages");
const changes = createEmitter();
const loaders = new Map<string, () => Promise<{ default: ComponentType<never> }>>();
/** Pages with a place of their own below all others, as the shell's tabs have one. */
const places = new Map<string, (told: object | undefined) => void>();
let opened: readonly OpenedPage[] = [];

function setOpened(next: readonly OpenedPage[]): void {
  opened = next;
  changes.emit();
}

export const subscribePages = changes.subscribe;
export const openedPages = (): readonly OpenedPage[] => opened;
export const isPageOpen = (wanted: PageName): boolean => opened.some(({ name, isOpen }) => isOpen && name === wanted);
export const pageLoader = (name: string) => loaders.get(name);

export function registerPages(pages: { [N in PageName]?: LoadPage<N> }): void {
  for (const [name, load] of Object.entries(pages)) loaders.set(name, load as never);
}

export function placePage<N extends PageName>(name: N, show: (told: Pages[N] | undefined) => void): void {
  places.set(name, show as never);
}

function showAbove(name: string, told: object | undefined): void {
  const page = { name, told, isOpen: true };
  const isKnown = opened.some((other) => other.name === name);
  setOpened(isKnown ? opened.map((other) => (other.name === name ? page : other)) : [...opened, page]);
}

/**
 * Opens a page from anywhere: a button, a tool, a tapped notice. It lies above all that is open; who closes himself in the
 * same moment is replaced by it.
 */
export function openPage<N extends PageName>(name: N, ...[told]: Told<N>): void {
  const show = places.get(name);
  if (show) {
    // Whatever page lies open would hide this place.
    if (opened.some(({ isOpen }) => isOpen)) setOpened(opened.map((page) => ({ ...page, isOpen: false })));
    show(told);
  } else if (loaders.has(name)) showAbove(name, told);
  else log.warn("nobody offers", name);
}

export const closePage = (name: PageName): void =>
  setOpened(opened.map((page) => (page.name === name ? { ...page, isOpen: false } : page)));

/** Forgets the opened pages, with the account whose they were. */
export const forgetPages = (): void => setOpened([]);
