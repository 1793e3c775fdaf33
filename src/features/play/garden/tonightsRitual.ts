let read = () => false;

/** The ritual, which comes after the garden, says whether tonight's has brought its seed. */
export const registerTonightsRitual = (isDone: () => boolean): void => {
  read = isDone;
};

/** Then the garden sends nobody there for another seed: it would only send him back. */
export const isTonightsRitualDone = (): boolean => read();
