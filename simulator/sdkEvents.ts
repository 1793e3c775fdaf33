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

/** A maker's SDK as the app finds it: null in a build without it, and without the operations that this build lacks. */
export function findSdk<Sdk extends object>(sdk: Sdk, build: { isInstalled: boolean; missing: string[] }): Sdk | null {
  const there = Object.entries(sdk).filter(([name]) => !build.missing.includes(name));
  return build.isInstalled ? (Object.fromEntries(there) as Sdk) : null;
}
