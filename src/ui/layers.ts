import { wait } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { modalsTakeTurns } from "@/platform/modal";

/**
 * After so long a window's move counts as ended, though the phone said nothing: one that it forgot must not keep back
 * all others.
 */
const LONGEST_MOVE_MS = 1000;
const LOOK_MS = 50;

/** What is drawn of a layer; another record after each change. */
interface LayerView {
  readonly isShown: boolean;
  /** The layer that it lies in; none above the shell itself. */
  readonly under: Layer | null;
}

/** A window above the shell: a page, a sheet, a practice. Each lies in the one below it, where every phone shows it. */
export interface Layer {
  readonly id: number;
  view: LayerView;
  isWanted: boolean;
  /** The layer is a part of the one that it lies in, and goes with it. Any other one holds that layer open. */
  isPart: boolean;
  phase: "gone" | "rising" | "up" | "sinking";
  moveEnd?: ReturnType<typeof setTimeout>;
}

const changes = createEmitter();
/** All layers in the order in which they were opened. */
let layers: readonly Layer[] = [];

let count = 0;

export const subscribeLayers = changes.subscribe;

export function newLayer(): Layer {
  count += 1;
  return { id: count, view: { isShown: false, under: null }, isWanted: false, isPart: false, phase: "gone" };
}

const above = (layer: Layer | null) => layers.filter(({ view }) => view.under === layer);

/** Whether a layer stays open for one above it: nothing half filled in closes because the page below it does. */
const isHeldOpen = (layer: Layer): boolean =>
  above(layer).some((other) => (other.isWanted && !other.isPart) || isHeldOpen(other));

const isDue = (layer: Layer): boolean =>
  isHeldOpen(layer) || (layer.isWanted && (!layer.view.under || isDue(layer.view.under)));

/** Where windows take turns, one rises only in an empty place on one that stands, and goes only with none above it. */
function nextPhase(layer: Layer): Layer["phase"] {
  const { phase, view } = layer;
  if (!modalsTakeTurns()) return isDue(layer) ? "up" : "gone";
  const isFree = (place: Layer | null) => above(place).every((other) => other.phase === "gone");
  if (phase === "gone" && isDue(layer)) {
    return isFree(view.under) && (!view.under || view.under.phase === "up") ? "rising" : "gone";
  }
  return phase === "up" && !isDue(layer) && isFree(layer) ? "sinking" : phase;
}

function arrange(): void {
  let hasMoved = true;
  while (hasMoved) {
    hasMoved = false;
    for (const layer of layers) {
      const phase = nextPhase(layer);
      if (phase === layer.phase) continue;
      layer.phase = phase;
      layer.view = { ...layer.view, isShown: phase === "rising" || phase === "up" };
      if (phase === "rising" || phase === "sinking") layer.moveEnd = setTimeout(endMove, LONGEST_MOVE_MS, layer);
      hasMoved = true;
    }
  }
  changes.emit();
}

/** `owner` is the layer whose part it is; any other one lies above all that is open. */
export function openLayer(layer: Layer, owner: Layer | null): void {
  layers = layers.filter((other) => other !== layer);
  layer.isWanted = true;
  layer.isPart = owner !== null;
  if (layer.phase === "gone") {
    layer.view = { isShown: false, under: owner ?? layers.findLast((other) => other.isWanted && isDue(other)) ?? null };
  }
  layers = [...layers, layer];
  arrange();
}

export function closeLayer(layer: Layer): void {
  layer.isWanted = false;
  arrange();
}

/** The phone says that the layer's window stands, or that it is gone. */
export function endMove(layer: Layer): void {
  clearTimeout(layer.moveEnd);
  if (layer.phase === "rising") layer.phase = "up";
  if (layer.phase === "sinking") layer.phase = "gone";
  arrange();
}

/**
 * Closes all windows before the screens under them go: an iPhone takes several windows away only one after another,
 * from the top. Resolves when nothing stands above the shell any more, or should have gone.
 */
export async function closeAllLayers(): Promise<void> {
  for (const layer of layers) layer.isWanted = false;
  arrange();
  const until = Date.now() + LONGEST_MOVE_MS * layers.length;
  while (layers.some(({ phase }) => phase !== "gone") && Date.now() < until) await wait(LOOK_MS);
}

function drop(layer: Layer): void {
  layers = layers.filter((other) => other !== layer);
  arrange();
}

/** Whether the user has anything before him but the shell itself. */
export const hasOpenLayer = (): boolean => layers.some(({ isWanted }) => isWanted);

/** Takes out a layer that is no longer drawn. What lay in it finds another place. */
export function removeLayer(layer: Layer): void {
  const { under } = layer.view;
  for (const other of above(layer)) {
    if (other.isPart) continue;
    other.view = { isShown: false, under };
    other.phase = "gone";
  }
  clearTimeout(layer.moveEnd);
  const isStillSeen = modalsTakeTurns() && layer.phase !== "gone";
  layer.isWanted = false;
  layer.phase = isStillSeen ? "sinking" : "gone";
  if (isStillSeen) setTimeout(drop, LONGEST_MOVE_MS, layer);
  else drop(layer);
}
