/** The motifs' colours by their keys, wherever a motif is drawn. */
export const MOTIF_COLORS: Readonly<Record<string, string>> = {
  water: "#4DABF7",
  falling: "#FF6B6B",
  chased: "#FF922B",
  flying: "#69DB7C",
  exam: "#FCC419",
  home: "#DA77F2",
  teeth: "#FF8787",
  school: "#F783AC",
  stranger: "#748FFC",
  death: "#868E96",
  travel: "#20C997",
  animal: "#FFA94D",
  ex: "#F06595",
  work: "#5C7CFA",
};
