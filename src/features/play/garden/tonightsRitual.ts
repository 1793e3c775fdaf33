let read = () => false;

/** The ritual, which comes after the garden, says whether tonight's has brought its seed. */
export const registerTonightsRitual = (isDone: () => boolean): void => {
  read = isDone;
};

/** Whether tonight's ritual has brought its seed: it would only send back whom the garden sends there for one. */
export const isTonightsRitualDone = (): boolean => read();
