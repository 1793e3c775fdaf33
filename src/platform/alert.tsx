import { Alert } from "react-native";
import { askAfterTap } from "./alertPace";

/** The system's own dialog. */
export const alert = askAfterTap((title, message, buttons) => Alert.alert(title, message, buttons));

/** The phone draws its dialogs itself; the browser needs a place for them. */
export const AlertHost = () => null;
