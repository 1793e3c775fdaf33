/*
 * Gives LateModal a dynamic import as its loader, so that importing this component doesn't pull in
 * the scan dialog.
 */
import { LateModal } from "@/features/nights/deviceKit/LateModal";

const load = async () => (await import("./RadarMacScanModal")).RadarMacScanModal;

interface Props {
  visible: boolean;
  onClose: () => void;
  onScanned: (mac: string) => void;
}

export const RadarMacScanner = ({ onScanned, ...props }: Props) => (
  <LateModal load={load} modal={{ ...props, onMacScanned: onScanned }} />
);
