import { createHeldBus } from "@/core/heldBus";

/** A page that belongs to the first tab. */
export type HomeSurface = "chapter7" | "garden";

const bus = createHeldBus<{ surface: HomeSurface }>();

/** Asks home to open a page. The wish is held until home is there. */
export const emitOpenHomeSurface = (surface: HomeSurface): void => bus.emit({ surface });
export const subscribeOpenHomeSurface = (listener: (surface: HomeSurface) => void): (() => void) =>
  bus.subscribe(({ surface }) => listener(surface));
export const consumeOpenHomeSurface = (): HomeSurface | null => bus.consume()?.surface ?? null;
