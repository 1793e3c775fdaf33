/** How long anybody waits for a silent model where rules have an answer ready: a healthy one needs time for a long text. */
export const PATIENCE_MS = { fewWords: 20_000, longText: 35_000 };
