/*
 * Answers health requests with constant JSON and looks up no state.
 */
import { route } from "./http";

export const healthRoutes = [
  route("GET", "/health", "none", () => ({ json: { ok: true, db: true, deepseekConfigured: true } })),
];
