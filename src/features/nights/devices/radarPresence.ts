/** What radars tell of the place that they watch. */
export const PRESENCE = { nobody: 0, somebody: 1, analysing: 11, fault: 21 } as const;

/** The radar can't tell right now: neither that somebody is there nor that he has left. */
export const isPresenceUnknown = (code: unknown): boolean => code === PRESENCE.analysing || code === PRESENCE.fault;
