import { Alert } from "react-native";
import { askInTurn } from "./alertPace";

/** A phone may take a dialog away that nobody has answered, with the window that it stood on. */
const LONGEST_MS = 60_000;

/** The system's own dialog, of which an Android shows only the last. */
export const alert = askInTurn((title, message, buttons) => Alert.alert(title, message, buttons), LONGEST_MS);

/** The phone draws its dialogs itself; the browser needs a place for them. */
export const AlertHost = () => null;
