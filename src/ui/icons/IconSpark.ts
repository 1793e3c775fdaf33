import { createSolidIcon } from "./SolidIcon";

/** A glint of light, on Velmo's face and on the garden's dew. */
export const IconSpark = createSolidIcon(
  { shapes: [{ d: "M12 2Q12.9 11.1 22 12Q12.9 12.9 12 22Q11.1 12.9 2 12Q11.1 11.1 12 2Z" }] },
  "Icon",
);
