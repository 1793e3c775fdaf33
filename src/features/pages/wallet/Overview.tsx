/*
 * Draws the wallet's first tab: quick actions, products to redeem and the latest entries. One
 * filtered product list feeds both the row of small cards and the shop sheet, so they offer the
 * same things. A tap in either place hands the product to onRedeem, and the asking and paying
 * happen with the caller. The only state kept here is whether the sheet is open; leaving the
 * wallet and switching tabs are left to the callbacks.
 */
import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useCatalogue } from "@/features/pages/shop/useCatalogue";
import type { ShopProduct } from "@/features/play/shop/types";
import { formatEnergy } from "@/features/user/energy/formatEnergy";
import type { EnergyTransaction } from "@/features/user/energy/types";
import {
  AppSheet,
  AppText,
  BusyRow,
  Button,
  Colors,
  EnergyAmount,
  H5IconTile,
  H5SectionHeader,
  h5Styles,
  ListRow,
  openPage,
  Pressable,
  Spacing,
  showToast,
  Typography,
  useReadingWindow,
  useStackedLayout,
} from "@/ui";
import { getWalletLineIcon, WalletStrokeIcon } from "./WalletStrokeIcon";
import { EntryItem } from "./walletRows";
import { WALLET_QUICK_ICONS, walletProductIcon } from "./walletRules";

/**
 * How many entries are drawn here, taken from the front of the list; the records tab draws all
 * that were handed in.
 */
const RECENT = 5;

function ProductMiniCard({ product, onPress }: { product: ShopProduct; onPress: () => void }) {
  const { name, category, energyPrice } = product;
  // Formatted once, so the amount on the card and the one read aloud can't differ.
  const price = formatEnergy(energyPrice);
  return (
    <Pressable
      role="button"
      aria-label={`兑换${name}，${price} 能量`}
      onPress={onPress}
      style={({ pressed }) => [h5Styles.iconTile, styles.product, pressed && h5Styles.pressed]}
    >
      <WalletStrokeIcon name={walletProductIcon(category)} />
      <AppText style={styles.name}>{name}</AppText>
      <EnergyAmount amount={price} />
    </Pressable>
  );
}

/**
 * The sheet filters nothing itself: it offers each product it is given, so the caller has to leave
 * out what energy can't buy.
 */
interface SheetProps {
  products: readonly ShopProduct[];
  visible: boolean;
  onClose: () => void;
  onRedeem: (product: ShopProduct) => void;
}

const EnergyShopSheet = ({ products, visible, onClose, onRedeem }: SheetProps) => (
  <AppSheet visible={visible} onClose={onClose} title="能量商城" maxHeight="72%">
    {products.length ? null : <AppText style={styles.note}>现在没有可以兑换的商品。</AppText>}
    {products.map((product) => {
      const price = formatEnergy(product.energyPrice);
      return (
        <ListRow
          key={product.id}
          label={product.name}
          subtitle={product.description}
          icon={<WalletStrokeIcon name={walletProductIcon(product.category)} />}
          right={
            <Button
              size="sm"
              variant="secondary"
              label={price}
              accessibilityLabel={`用 ${price} 能量兑换${product.name}`}
              onPress={() => {
                // The sheet closes before redeeming starts, because redeeming goes on to a dialog,
                // the address page or a result, and none of these should meet an open sheet.
                onClose();
                onRedeem(product);
              }}
            />
          }
        />
      );
    })}
  </AppSheet>
);

/**
 * The entries are expected newest first, since the tab calls the front of the list recent.
 * isRedeeming only adds a busy line; the cards stay tappable, and useRedeem ignores further taps.
 */
interface Props {
  visible: boolean;
  entries: readonly EnergyTransaction[];
  isRedeeming: boolean;
  onRedeem: (product: ShopProduct) => void;
  onTasks: () => void;
  onLeave: () => void;
}

/** The ways to and from the energy. */
export function Overview({ visible, entries, isRedeeming, onRedeem, onTasks, onLeave }: Props) {
  const { products } = useCatalogue(visible);
  const [isShopOpen, setShopOpen] = useState(false);
  const { width } = useReadingWindow();
  // A width of exactly 360 still counts as narrow, 361 doesn't unless the stacked layout asks for
  // it. Narrow tiles stand two to a row, wide ones share a single row.
  const isNarrow = useStackedLayout() || width <= 360;
  // A price of 0 means there is nothing to redeem with energy, so such a product appears neither
  // on the cards nor in the sheet.
  const redeemable = products.filter(({ energyPrice }) => energyPrice > 0);
  // The labels double as React keys below, so no two actions may share one.
  const actions = [
    { label: "做任务", icon: WALLET_QUICK_ICONS.tasks, onPress: onTasks },
    { label: "去商城", icon: WALLET_QUICK_ICONS.shop, onPress: () => setShopOpen(true) },
    { label: "送好友", icon: WALLET_QUICK_ICONS.gift, onPress: () => showToast("赠送功能开发中") },
    {
      label: "排行榜",
      icon: WALLET_QUICK_ICONS.rank,
      // The wallet closes before the leaderboard opens, the same order in which a task leaves for
      // its place.
      onPress: () => {
        onLeave();
        openPage("energyLeaderboard");
      },
    },
  ];
  // Without redeemable products the whole shop section is missing, but the shop action still opens
  // the sheet, which then says that there is nothing to redeem.
  return (
    <View>
      <View style={styles.actions}>
        {actions.map(({ label, icon, onPress }) => (
          <H5IconTile
            plain
            key={label}
            Icon={getWalletLineIcon(icon)}
            title={label}
            onPress={onPress}
            style={isNarrow ? styles.half : styles.quarter}
          />
        ))}
      </View>
      {redeemable.length ? (
        <>
          <H5SectionHeader title="能量商城" action="查看全部" onAction={() => setShopOpen(true)} />
          {isRedeeming ? <BusyRow text="正在兑换…" /> : null}
          <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.products}>
            {redeemable.map((product) => (
              <ProductMiniCard key={product.id} product={product} onPress={() => onRedeem(product)} />
            ))}
          </ScrollView>
        </>
      ) : null}
      {entries.length ? <H5SectionHeader title="最近记录" /> : null}
      {entries.slice(0, RECENT).map((entry) => (
        <EntryItem key={entry.id + entry.description} entry={entry} />
      ))}
      <EnergyShopSheet
        products={redeemable}
        visible={isShopOpen}
        onClose={() => setShopOpen(false)}
        onRedeem={onRedeem}
      />
    </View>
  );
}

/**
 * A basis of 45% lets two tiles fit beside each other while a third wraps, and growing fills what
 * is left of the row.
 */
const styles = StyleSheet.create({
  actions: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm, marginTop: Spacing.lg },
  quarter: { flex: 1, paddingHorizontal: 4 },
  half: { flexGrow: 1, flexBasis: "45%" },
  products: { gap: Spacing.sm },
  product: { width: 128 },
  name: { ...Typography.styles.secondary, color: Colors.text.primary, textAlign: "center" },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
});
