/*
 * Shows the collected keepsakes and the rare events on two shelves, of which one is visible at a
 * time. The page reads both collections from the stored profile and hands the chosen one to a
 * function that builds the rows. Those functions walk the catalogues rather than the collection,
 * so what hasn't been found has a place too, and they share Item for the drawing. The tabs are the
 * first row of the list and switch the shelf.
 */
import { useState } from "react";
import { Image, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import {
  buildCustomKeepsake,
  KEEPSAKE_CATALOG,
  RARE_EVENT_CATALOG,
  resolveKeepsakeId,
} from "@/features/mind/dreams/proxy/keepsakes";
import { standinProfile } from "@/features/mind/dreams/proxy/standinStore";
import type { Keepsake } from "@/features/mind/dreams/proxy/types";
import { keepsakeArt } from "@/features/talk/dreams/cards/keepsakeArt";
import { Ink, paperStyles } from "@/features/talk/dreams/cards/paper";
import {
  AppText,
  choiceState,
  EmptyState,
  EnergyAmount,
  H5SectionHeader,
  h5Styles,
  type PageProps,
  Pressable,
  Spacing,
} from "@/ui";
import { DreamPage } from "./DreamPage";

interface ItemProps {
  /** The id of the thing, or of what was found at the event; none while nobody knows it. */
  keepsakeId?: string;
  /**
   * Shown as given even when the thing isn't found, so a caller that wants a secret kept must pass
   * another name.
   */
  name: string;
  lore: string;
  /**
   * The most lines the lore may take before it is cut off.
   */
  loreLines: number;
  /**
   * Left out only when undefined; an amount of 0 would still be shown, unlike a count of 0.
   */
  energy?: number;
  /** How often Velmo brought the thing. */
  count?: number;
  /**
   * Sets the light and the dimming apart from keepsakeId: an id with false gives a dark
   * silhouette, no id gives a question mark.
   */
  isFound: boolean;
}

/** A niche with a light above it; what isn't found yet stands in the dark. */
const Item = ({ keepsakeId, name, lore, loreLines, energy, count, isFound }: ItemProps) => (
  <View style={[styles.item, !isFound && styles.hidden]}>
    <View style={[styles.niche, isFound && styles.litNiche]} aria-hidden>
      {keepsakeId === undefined ? (
        <AppText allowFontScaling={false} style={styles.unknown}>
          ？
        </AppText>
      ) : (
        <Image
          source={keepsakeArt(keepsakeId)}
          resizeMode="contain"
          style={[styles.picture, !isFound && styles.outline]}
        />
      )}
    </View>
    <View style={styles.texts}>
      <AppText style={h5Styles.hubTitle}>{name}</AppText>
      <AppText numberOfLines={loreLines} style={paperStyles.note}>
        {lore}
      </AppText>
      <View style={styles.facts}>
        {energy === undefined ? null : <EnergyAmount amount={energy} size={13} />}
        {count ? <AppText style={paperStyles.label}>{`已获得 ×${count}`}</AppText> : null}
      </View>
    </View>
  </View>
);

/**
 * The count decides everything about being found. A count of 3 lights the niche, shows the lore
 * and adds ×3; a missing count becomes 0, which leaves the name and energy but swaps the lore for
 * a hint and draws the outline.
 */
const keepsakeRow = ({ id, name, lore, energyValue }: Keepsake, count = 0) => (
  <Item
    key={id}
    keepsakeId={id}
    name={name}
    lore={count ? lore : "尚未遇见"}
    loreLines={2}
    energy={energyValue}
    count={count}
    isFound={count > 0}
  />
);

/**
 * The catalogue comes first in its own order, then the custom things in the order of the
 * collection. The empty notice follows the catalogue rows and depends on the collection having no
 * ids.
 */
function keepsakeRows(collected: Readonly<Record<string, number>>, names: Readonly<Record<string, string>>) {
  // Custom things have no catalogue entry, so they are rebuilt from their stored name. The stored
  // id is written after the spread and wins over an id from the builder, which keeps the key and
  // the picture tied to the collection.
  const custom = Object.entries(collected).filter(([id]) => id.startsWith("custom_"));
  return [
    <H5SectionHeader key="title" title="梦中拾遗" subtitle="Velmo从梦里带回的小物件，拆信时可按标注兑换能量。" />,
    ...KEEPSAKE_CATALOG.map((keepsake) => keepsakeRow(keepsake, collected[keepsake.id])),
    ...custom.map(([id, count]) => keepsakeRow({ ...buildCustomKeepsake(names[id] ?? "未知之物"), id }, count)),
    Object.keys(collected).length ? null : (
      <EmptyState
        key="none"
        icon="dream_standin"
        title="陈列室还是空的"
        subtitle="让Velmo替你入梦，她会从梦里带回小物件"
      />
    ),
  ];
}

/**
 * An event not yet discovered gives away neither its title nor its lore, and without an id its
 * niche shows the question mark. A discovered one borrows the picture of the item found there.
 */
const eventRows = (discovered: readonly string[]) => [
  <H5SectionHeader key="title" title="稀有奇遇" subtitle="梦里的小概率奇遇。连续入梦越多，越容易遇见。" />,
  ...RARE_EVENT_CATALOG.map(({ id, title, lore, item }) =>
    discovered.includes(id) ? (
      <Item key={id} keepsakeId={resolveKeepsakeId(item)} name={title} lore={lore} loreLines={3} isFound />
    ) : (
      <Item key={id} name="未解锁的奇遇" lore="继续让Velmo入梦，某夜会遇见。" loreLines={3} isFound={false} />
    ),
  ),
];

interface TabProps {
  label: string;
  isChosen: boolean;
  onPress: () => void;
}

/**
 * The chosen state is told twice, by choiceState in the props and by the selected styles for the
 * eye.
 */
const Tab = ({ label, isChosen, onPress }: TabProps) => (
  <Pressable
    role="button"
    {...choiceState(isChosen)}
    onPress={onPress}
    style={[h5Styles.chip, styles.tab, isChosen && h5Styles.chipSelected]}
  >
    <AppText style={[h5Styles.chipLabel, isChosen && h5Styles.chipLabelSelected]}>{label}</AppText>
  </Pressable>
);

/** What Velmo brought back from dreams, and what she met there. */
export default function KeepsakeGalleryPage({ visible, onClose }: PageProps<"keepsakeGallery">) {
  // The fallback object covers a missing profile, and the defaults cover fields that are undefined
  // in one that exists.
  const {
    collectedKeepsakes = {},
    customKeepsakeNames = {},
    discoveredRareEvents = [],
  } = useStored(standinProfile) ?? {};
  // Nothing resets this when `visible` changes, so the shelf stays chosen as long as the page is
  // mounted.
  const [shelf, setShelf] = useState<"keepsakes" | "events">("keepsakes");
  // The first number counts kinds, not pieces: three of one thing and one of another give 2.
  const tabs = (
    <View key="tabs" style={styles.tabs}>
      <Tab
        label={`可带走之物 (${Object.keys(collectedKeepsakes).length})`}
        isChosen={shelf === "keepsakes"}
        onPress={() => setShelf("keepsakes")}
      />
      <Tab
        label={`奇遇图鉴 (${discoveredRareEvents.length}/${RARE_EVENT_CATALOG.length})`}
        isChosen={shelf === "events"}
        onPress={() => setShelf("events")}
      />
    </View>
  );
  const rows =
    shelf === "keepsakes" ? keepsakeRows(collectedKeepsakes, customKeepsakeNames) : eventRows(discoveredRareEvents);
  return (
    <DreamPage
      visible={visible}
      onClose={onClose}
      eyebrow="DREAM KEEPSAKES"
      title="夜游陈列室"
      rows={[tabs, ...rows]}
    />
  );
}

/**
 * The top radii of 34 are half the niche's width of 68, which rounds it into an arch. The tint
 * paints the opaque parts of a picture in one colour, so only its shape is given away.
 */
const styles = StyleSheet.create({
  tabs: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  tab: { flexGrow: 1 },
  item: { flexDirection: "row", alignItems: "center", gap: Spacing.lg, marginBottom: Spacing.lg },
  hidden: { opacity: 0.55 },
  niche: {
    width: 68,
    height: 80,
    alignItems: "center",
    justifyContent: "center",
    borderTopLeftRadius: 34,
    borderTopRightRadius: 34,
    borderBottomLeftRadius: 10,
    borderBottomRightRadius: 10,
    backgroundColor: "rgba(143,180,255,0.05)",
  },
  litNiche: { backgroundColor: "rgba(143,180,255,0.13)" },
  picture: { width: 56, height: 56 },
  outline: { tintColor: "#3A4677" },
  unknown: { fontSize: 26, lineHeight: 36, color: Ink.faint },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  facts: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: Spacing.md },
});
