import { createSolidIcon } from "./SolidIcon";

const STAR =
  "M11.5 2.9c.3-.6.7-.6 1 0l2.6 4.9c.2.3.5.5.8.6l5.5.9c.6.1.8.5.3 1l-3.9 4c-.2.2-.3.6-.3.9l.8 5.5c.1.7-.2.9-.8.6l-5-2.4c-.3-.2-.7-.2-1 0l-5 2.4c-.6.3-.9.1-.8-.6l.8-5.5c0-.3-.1-.7-.3-.9l-3.9-4c-.5-.5-.3-.9.3-1l5.5-.9c.3-.1.6-.3.8-.6z";

/** Stands for a name that no icon has; no other icon looks like it. */
export const IconStar = createSolidIcon({ shapes: [{ d: STAR }, { d: STAR, tone: "secondary" }] }, "Icon");
