import { createSolidIcon } from "./SolidIcon";

const STAR =
  "M11.66 2.93C11.85 2.53 12.15 2.53 12.34 2.93L14.66 7.96C14.84 8.36 15.35 8.73 15.79 8.78L21.29 9.43C21.72 9.48 21.82 9.77 21.49 10.07L17.43 13.83C17.1 14.13 16.91 14.73 16.99 15.16L18.07 20.59C18.16 21.02 17.92 21.2 17.53 20.98L12.7 18.28C12.31 18.06 11.69 18.06 11.3 18.28L6.47 20.98C6.08 21.2 5.84 21.02 5.93 20.59L7.01 15.16C7.09 14.73 6.9 14.13 6.57 13.83L2.51 10.07C2.18 9.77 2.28 9.48 2.71 9.43L8.21 8.78C8.65 8.73 9.16 8.36 9.34 7.96Z";

/** Stands for a name that no icon has; no other icon looks like it. */
export const IconStar = createSolidIcon({ shapes: [{ d: STAR }, { d: STAR, tone: "secondary" }] }, "Icon");
