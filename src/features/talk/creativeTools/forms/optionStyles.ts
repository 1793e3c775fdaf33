import { StyleSheet } from "react-native";
import { BorderColor, Colors } from "@/ui";

/** Cards to choose from, on a tool's own card: the chosen one is the brighter. */
export const optionStyles = StyleSheet.create({
  card: { borderWidth: 1, borderColor: "transparent", backgroundColor: Colors.bg.card2 },
  chosen: { borderColor: BorderColor.focus, backgroundColor: BorderColor.accent },
  name: { color: Colors.text.secondary },
  chosenName: { color: Colors.text.primary },
});
