import { createEmitter, type Emitter } from "@/core/emitter";

/** The events of a maker's SDK by their names: `of("onScanResult").emit({ mac })`. */
export function createSdkEvents<Events>() {
  const emitters = new Map<keyof Events, Emitter<[never]>>();
  return <Name extends keyof Events>(name: Name): Emitter<[Events[Name]]> => {
    const emitter = emitters.get(name) ?? createEmitter<[never]>();
    emitters.set(name, emitter);
    return emitter as unknown as Emitter<[Events[Name]]>;
  };
}
