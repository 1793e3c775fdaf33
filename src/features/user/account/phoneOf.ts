/** What is pasted or filled in comes with spaces, dashes and the country's number. What is no mobile of the mainland stays whole. */
export const phoneOf = (text: string): string =>
  text
    .normalize("NFKC")
    .replace(/[^\d+]/g, "")
    .replace(/^(?:\+|00)?86(?=1\d{10})/, "")
    .replace(/^(1\d{10}).+/, "$1");
