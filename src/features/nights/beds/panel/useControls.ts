import { useState } from "react";
import { choose, type Settled, takeFirst, valuesOf } from "./controlValues";

export interface Controls<V> {
  values: V;
  /** The user's change; a value given as undefined is taken anew from the bed. */
  change(change: Partial<V>): void;
  isChosen(name: keyof V): boolean;
  /** False while a control only shows where it began. */
  isKnown(name: keyof V): boolean;
}

/** What the controls show. `read` tells what the last report holds of them; which side it means may depend on them. */
export function useControls<V extends object>(initial: V, read: (values: V) => Partial<V>): Controls<V> {
  const [settled, setSettled] = useState<Settled<V>>({ chosen: {}, told: {} });
  const told = takeFirst(settled.told, read(valuesOf(initial, settled)));
  const now = told === settled.told ? settled : { ...settled, told };
  if (now !== settled) setSettled(now);
  const isChosen = (name: keyof V) => now.chosen[name] !== undefined;
  return {
    values: valuesOf(initial, now),
    change: (change) => setSettled((old) => choose(old, change)),
    isChosen,
    isKnown: (name) => isChosen(name) || told[name] !== undefined,
  };
}
