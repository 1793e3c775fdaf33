/*
 * Lists the user's shop orders in a modal and lets a pending one be cancelled. Each time the page
 * becomes visible, the old list is dropped and fetched again, and the answer settles which of four
 * views shows: busy, failed, empty or the cards. A cancel goes from the card up to the screen,
 * which calls the server, shows its answer as a toast and reads the whole list again instead of
 * editing an order in place. The cards hold no state; the screen tells each one whether its cancel
 * is under way.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import { formatShopRmb } from "@/features/play/shop/catalogue";
import { cancelOrder, fetchOrders, orderStatusLabel, paymentMethodLabel } from "@/features/play/shop/orders";
import type { ShopOrder } from "@/features/play/shop/types";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import {
  AppModal,
  AppText,
  BusyRow,
  Colors,
  EmptyState,
  EnergyAmount,
  h5Styles,
  openPage,
  PageFrame,
  type PageProps,
  Pressable,
  Spacing,
  showToast,
  Typography,
} from "@/ui";

interface CardProps {
  order: ShopOrder;
  isCancelling: boolean;
  /**
   * Gets the outTradeNo, not the order's id, since cancelOrder works by that number. An order
   * without one shows no cancel button, even while pending.
   */
  onCancel: (outTradeNo: string) => void;
}

function OrderCard({ order, isCancelling, onCancel }: CardProps) {
  // The card prints just the last eight characters of id, so "order-1234567890" reads 34567890.
  // The two amounts are tested differently: an energySpent of zero is hidden, while an rmbAmount
  // of zero is still printed, as only undefined hides it.
  const { id, status, productName, quantity, addressText, energySpent, rmbAmount, paymentMethod, outTradeNo } = order;
  return (
    <View style={styles.card}>
      <View style={styles.row}>
        <AppText style={[styles.quiet, styles.grows]}>{`订单 ${id.slice(-8)}`}</AppText>
        <AppText style={[styles.status, status === "pending" && styles.pending]}>{orderStatusLabel(status)}</AppText>
      </View>
      <AppText style={styles.name}>{`${productName} ×${quantity}`}</AppText>
      {addressText ? <AppText style={styles.quiet}>{addressText}</AppText> : null}
      <View style={styles.row}>
        {energySpent ? <EnergyAmount amount={formatEnergyFull(energySpent)} /> : null}
        {rmbAmount === undefined ? null : <AppText style={styles.status}>{formatShopRmb(rmbAmount)}</AppText>}
        <AppText style={[styles.quiet, styles.end]}>{paymentMethodLabel(paymentMethod)}</AppText>
      </View>
      {status === "pending" && outTradeNo ? (
        <Pressable
          role="button"
          aria-label={`取消订单：${productName}`}
          aria-disabled={isCancelling}
          disabled={isCancelling}
          onPress={() => onCancel(outTradeNo)}
          style={styles.cancel}
        >
          <AppText style={h5Styles.sectionAction}>{isCancelling ? "正在取消" : "取消订单"}</AppText>
        </Pressable>
      ) : null}
    </View>
  );
}

/** The user's orders, which the server alone knows. */
export default function OrdersScreen({ visible, onClose }: PageProps<"shopOrders">) {
  // Null means not read yet and shows the busy row; an empty array means the server answered with
  // no orders.
  const [orders, setOrders] = useState<ShopOrder[] | null>(null);
  const [hasFailed, setFailed] = useState(false);
  // The outTradeNo of each cancel still under way. A list, because a second order can be cancelled
  // before the first is done.
  const [cancelled, setCancelled] = useState<readonly string[]>([]);

  async function load() {
    const found = await fetchOrders();
    // A list that stands there goes for no lost network.
    if (found) setOrders(found);
    // Set either way, so a later success clears an earlier failure. With orders on screen the flag
    // changes nothing, as other() is drawn only when there are none.
    setFailed(!found);
  }
  // Unlike load, this empties the list first, so the busy row shows. cancel calls load directly
  // and keeps the cards in place.
  function reload() {
    setOrders(null);
    setFailed(false);
    void load();
  }
  // An effect event keeps reload out of the effect's dependencies, so the fetch follows a change
  // of visible and not every render.
  const open = useEffectEvent(reload);
  useEffect(() => {
    if (visible) open();
  }, [visible]);

  async function cancel(outTradeNo: string) {
    // Marked before the request goes out, which disables the button against a second tap.
    setCancelled((known) => [...known, outTradeNo]);
    showToast(await cancelOrder(outTradeNo));
    await load();
    // Unmarked only after the list is read again. Done earlier, the button would come alive for a
    // moment on an order that still looks pending.
    setCancelled((known) => known.filter((other) => other !== outTradeNo));
  }

  // What stands in for the cards. Failure is tested before the missing list, because after a
  // failed first load orders is still null and the busy row would otherwise stay for good.
  function other() {
    if (hasFailed) {
      return (
        <EmptyState
          icon="shop"
          title="订单加载失败"
          subtitle="请检查网络后再试"
          actionLabel="重新加载"
          onAction={reload}
        />
      );
    }
    if (!orders) return <BusyRow text="正在读取订单…" />;
    return (
      <EmptyState
        icon="shop"
        title="还没有订单"
        subtitle="下单后会显示在这里"
        actionLabel="去逛商城"
        onAction={() => {
          // This page closes before the shop opens.
          onClose();
          openPage("shop");
        }}
      />
    );
  }
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="我的订单">
      <PageFrame
        eyebrow="SLEEP SHOP"
        title="我的订单"
        onBack={onClose}
        rows={(orders ?? []).map((order) => (
          <OrderCard
            key={order.id}
            order={order}
            isCancelling={order.outTradeNo !== undefined && cancelled.includes(order.outTradeNo)}
            onCancel={(outTradeNo) => void cancel(outTradeNo)}
          />
        ))}
      >
        {orders?.length ? null : other()}
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.sm, marginBottom: Spacing["2xl"] },
  row: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", columnGap: Spacing.md },
  grows: { flexGrow: 1 },
  end: { marginLeft: "auto" },
  name: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  quiet: { ...Typography.styles.caption, color: Colors.text.muted },
  status: { ...Typography.styles.secondary, color: Colors.text.secondary },
  pending: { color: Colors.semantic.warning },
  cancel: { alignSelf: "flex-start", minHeight: 44, justifyContent: "center" },
});
