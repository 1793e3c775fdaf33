import LegalDocumentScreen from "./LegalDocumentScreen";
import type { LegalDocumentId } from "./legalDocument";

interface Props {
  docId: LegalDocumentId | null;
  onOpen: (id: LegalDocumentId | null) => void;
}

/** The legal document that a screen has opened, if any. */
export function OpenLegalDocument({ docId, onOpen }: Props) {
  return docId && <LegalDocumentScreen visible docId={docId} onClose={() => onOpen(null)} onOpenDocument={onOpen} />;
}
