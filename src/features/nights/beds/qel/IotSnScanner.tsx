/*
 * Defers the scan modal's import to `load`, which `LateModal` receives along with the modal's
 * props.
 */
import { LateModal } from "@/features/nights/deviceKit/LateModal";
import type { ScannerProps } from "./IotSnScanModal";

const load = async () => (await import("./IotSnScanModal")).IotSnScanModal;

export const IotSnScanner = (props: ScannerProps) => <LateModal load={load} modal={props} />;
