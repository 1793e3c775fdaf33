/*
 * Renders a legal text from data: the id picks the document, and its blocks are drawn one by one
 * as headings, paragraphs, lists or tables. A table takes one of two forms, depending on the
 * layout. Below the text come a link to the related document, if the caller can open it, and a
 * footer with the company's contact lines.
 */
import { Animated, StyleSheet, useWindowDimensions, View } from "react-native";
import { openOrTell } from "@/platform/openOrTell";
import { AppText, Colors, H5HubRow, PageFrame, Pressable, Spacing, Typography, useStackedLayout } from "@/ui";
import { FileText } from "@/ui/lineIcons";
import { useRise } from "@/ui/sheetHooks";
import { BEIAN_QUERY_URL, COMPANY_NAME, COMPANY_PHONE, primaryFilingNumber } from "./legalConstants";
import type { LegalBlock, LegalDocumentId } from "./legalDocument";
import { PRIVACY_POLICY } from "./privacyPolicy";
import { USER_AGREEMENT } from "./userAgreement";

/**
 * Takes any string, and everything but "privacy" gives the user agreement, so an unknown id still
 * shows a document instead of failing.
 */
export const getLegalDocument = (id: string) => (id === "privacy" ? PRIVACY_POLICY : USER_AGREEMENT);

/**
 * Picks the table member out of the union, so `headers` and `rows` are typed without being
 * declared a second time.
 */
type TableBlock = Extract<LegalBlock, { type: "table" }>;

/**
 * Cells are matched to headers by position, so a row needs as many cells as there are headers. The
 * first cell serves as the key of its row and the header as the key of its column: within a table
 * the first cells must differ from each other, and so must the headers.
 */
function LegalTable({ headers, rows }: TableBlock) {
  const isCompact = useStackedLayout();
  if (isCompact) {
    // In the stacked layout each row becomes a card of its own, with the header repeated above
    // each cell because no header row stands over them.
    return rows.map((row) => (
      <View key={row[0]} style={styles.compactRow}>
        {row.map((cell, column) => (
          <View key={headers[column]}>
            <AppText style={styles.cellHeader}>{headers[column]}</AppText>
            <AppText style={styles.cell}>{cell}</AppText>
          </View>
        ))}
      </View>
    ));
  }
  // The headers go in as row 0, so the index tells them apart: two rows of data make three, where
  // 0 gets the header look and 1 and 2 a line above. The first header is a key here as well and
  // must differ from the first cells. `firstColumn` comes last to override `flex: 1`: of three
  // columns the first gets 1.2 of 3.2 parts, or 37.5 % of the width left after the gaps.
  return (
    <View style={styles.table}>
      {[headers, ...rows].map((row, index) => (
        <View key={row[0]} style={[styles.row, index === 0 ? styles.headerRow : styles.divided]}>
          {row.map((cell, column) => (
            <AppText
              key={headers[column]}
              style={[index ? styles.cell : styles.cellHeader, styles.column, column === 0 && styles.firstColumn]}
            >
              {cell}
            </AppText>
          ))}
        </View>
      ))}
    </View>
  );
}

function Block({ block }: { block: LegalBlock }) {
  // Covers the four kinds of `LegalBlock`. A new kind needs a case here, or there is nothing to
  // draw for it.
  switch (block.type) {
    // The one level that the type allows is 3, so any level means a subheading and none a main
    // heading.
    case "heading":
      return (
        <AppText role="heading" style={block.level ? styles.subheading : styles.heading}>
          {block.text}
        </AppText>
      );
    case "paragraph":
      return <AppText style={[styles.paragraph, block.emphasis && styles.emphasis]}>{block.text}</AppText>;
    // The text of an item is its key, so a list must not hold the same line twice.
    case "list":
      return block.items.map((item) => (
        <View key={item} style={styles.item}>
          <AppText style={styles.bullet}>·</AppText>
          <AppText style={[styles.paragraph, styles.itemText]}>{item}</AppText>
        </View>
      ));
    case "table":
      return <LegalTable {...block} />;
  }
}

/**
 * The filing number leads to the public query page, and the phone number is handed over as a
 * `tel:` link.
 */
function Footer() {
  return (
    <View style={styles.footer}>
      <AppText style={styles.footerText}>{COMPANY_NAME}</AppText>
      <Pressable role="link" onPress={() => openOrTell(BEIAN_QUERY_URL)} style={styles.footerLink}>
        <AppText style={styles.linkText}>{primaryFilingNumber()}</AppText>
      </Pressable>
      <Pressable role="link" onPress={() => openOrTell(`tel:${COMPANY_PHONE}`)} style={styles.footerLink}>
        <AppText style={styles.linkText}>{COMPANY_PHONE}</AppText>
      </Pressable>
    </View>
  );
}

interface Props {
  docId: LegalDocumentId;
  onClose: () => void;
  /**
   * Without it the row for the related document is left out.
   */
  onOpenDocument?: (id: LegalDocumentId) => void;
}

/** Takes the place of the screen from which it was opened. */
export default function LegalDocumentScreen({ docId, onClose, onOpenDocument }: Props) {
  const { title, meta, blocks, relatedId, relatedLabel } = getLegalDocument(docId);
  const rise = useRise(true, useWindowDimensions().height);
  // The key makes React build a new `PageFrame` when the document changes, so nothing the frame
  // holds, such as a scroll position, carries over to the other text. The animated view outside
  // has no key and stays mounted through the change.
  return (
    <Animated.View style={[styles.screen, rise]}>
      <PageFrame key={docId} eyebrow="法律文件" title={title} onBack={onClose}>
        <View style={styles.content}>
          <View style={styles.text}>
            <AppText style={styles.meta}>{meta}</AppText>
            {blocks.map((block, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the text is fixed
              <Block key={index} block={block} />
            ))}
          </View>
          {onOpenDocument ? (
            <H5HubRow
              Icon={FileText}
              title={relatedLabel}
              caption="查看相关法律文件"
              onPress={() => onOpenDocument(relatedId)}
            />
          ) : null}
          <Footer />
        </View>
      </PageFrame>
    </Animated.View>
  );
}

const { body, bodyMedium, bodySemibold } = Typography.fontFamily;
/**
 * `minWidth: 0` on `itemText` and `column` lets text wrap within its share of the row.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { gap: Spacing.md },
  text: { gap: 10 },
  meta: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.muted },
  heading: {
    ...Typography.styles.sectionTitle,
    fontFamily: bodySemibold,
    marginTop: Spacing.lg,
    color: Colors.text.primary,
  },
  subheading: {
    ...Typography.styles.cardTitle,
    fontFamily: bodySemibold,
    marginTop: Spacing.sm,
    color: Colors.text.secondary,
  },
  paragraph: { ...Typography.styles.body, fontFamily: body, color: Colors.text.secondary },
  emphasis: { fontFamily: bodyMedium, fontWeight: "500", color: Colors.text.primary },
  item: { flexDirection: "row" },
  bullet: { ...Typography.styles.body, width: 16, color: Colors.brand.primaryLight },
  itemText: { flex: 1, minWidth: 0 },
  table: { borderRadius: 12, overflow: "hidden" },
  row: { flexDirection: "row", gap: 10, padding: 10 },
  /** A long address breaks instead of pushing the others out. */
  column: { flex: 1, minWidth: 0 },
  firstColumn: { flex: 1.2 },
  headerRow: { backgroundColor: Colors.bg.card2 },
  divided: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: "rgba(255,255,255,0.12)" },
  compactRow: { gap: 6, padding: 12, borderRadius: 12, backgroundColor: Colors.bg.card2 },
  cellHeader: { ...Typography.styles.secondary, fontFamily: bodySemibold, color: Colors.text.primary },
  cell: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.secondary },
  footer: { alignItems: "center", paddingTop: Spacing.md },
  footerText: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.muted, textAlign: "center" },
  footerLink: { minHeight: 44, justifyContent: "center", paddingHorizontal: Spacing.lg },
  linkText: { ...Typography.styles.secondary, fontFamily: body, color: Colors.brand.primaryLight },
});
