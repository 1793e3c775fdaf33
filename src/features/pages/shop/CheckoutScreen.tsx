import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { findDefaultAddress } from "@/features/play/shop/addresses";
import { calcOrderTotals, withProducts } from "@/features/play/shop/cart";
import { formatShopRmb, priceOf } from "@/features/play/shop/catalogue";
import { checkout, holdForLogin, submitOrder } from "@/features/play/shop/checkout";
import type { PaymentMethod } from "@/features/play/shop/payment";
import { shop } from "@/features/play/shop/shopState";
import type { ShopAddress } from "@/features/play/shop/types";
import { useAuthGate } from "@/features/user/account/authGate";
import { fetchEnergyAccount, shouldUseServerLedger } from "@/features/user/energy/energyClient";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import {
  AppModal,
  AppText,
  BusyRow,
  Button,
  Colors,
  EnergyAmount,
  H5ChipGroup,
  H5SectionHeader,
  h5Styles,
  LiveText,
  openPage,
  PageFrame,
  type PageProps,
  Pressable,
  Spacing,
  showToast,
  TextLink,
  Typography,
  useStackedLayout,
} from "@/ui";
import { TriangleAlert } from "@/ui/lineIcons";
import { ResultSheet } from "./ResultSheet";
import { useBalance, useCatalogue } from "./useCatalogue";

const METHODS = [
  { value: "energy", label: "能量值" },
  { value: "alipay", label: "支付宝" },
] as const;

function AddressCard({ address }: { address: ShopAddress | null }) {
  const [title, text, link] = address
    ? [`${address.receiverName}  ${address.phone}`, `${address.region} ${address.detail}`, "更换地址 ›"]
    : ["添加收货地址", "下单前请填写收货信息", "立即添加 ›"];
  return (
    <Pressable
      role="button"
      aria-label={`${title}，${text}，${link.slice(0, 4)}`}
      onPress={() => (address ? openPage("shopAddresses") : openPage("shopAddress"))}
      style={({ pressed }) => [styles.address, pressed && h5Styles.pressed]}
    >
      <AppText style={styles.name}>{title}</AppText>
      <AppText style={styles.text}>{text}</AppText>
      <AppText style={h5Styles.sectionAction}>{link}</AppText>
    </Pressable>
  );
}

/** Only an account's energy can pay: the balance is read anew, or the user is told. */
function useIsGuest(visible: boolean): boolean {
  const [isGuest, setGuest] = useState(false);
  const look = useEffectEvent(async () => {
    const isUser = await shouldUseServerLedger();
    setGuest(!isUser);
    if (isUser) await fetchEnergyAccount();
  });
  useEffect(() => {
    if (visible) void look();
  }, [visible]);
  return isGuest;
}

function EnergyNote({ isGuest, total, onLogin }: { isGuest: boolean; total: number; onLogin: () => void }) {
  const balance = useBalance();
  if (isGuest) {
    return (
      <View style={styles.notes}>
        <AppText style={styles.text}>游客的能量还不能付款。登录后可以用，现有的能量会一起带过去。</AppText>
        <TextLink label="去登录" onPress={onLogin} />
      </View>
    );
  }
  return (
    <View style={styles.notes}>
      <AppText style={styles.text}>{`余额 ${formatEnergyFull(balance)}`}</AppText>
      {balance < total ? (
        <View style={styles.warning}>
          <TriangleAlert size={16} color={Colors.semantic.warning} />
          <LiveText style={styles.warningText}>
            {`还差 ${formatEnergyFull(total - balance)} 能量，可切换支付宝。`}
          </LiveText>
        </View>
      ) : null}
    </View>
  );
}

/** The checkout: to whom, what, and how much. */
export default function CheckoutScreen({ visible, onClose, lines, fromCart }: PageProps<"checkout">) {
  const { products } = useCatalogue(visible);
  const { isBusy, told } = useSyncExternalStore(checkout.subscribe, checkout.get);
  const address = useStored(shop, ({ addresses }) => findDefaultAddress(addresses));
  const isGuest = useIsGuest(visible);
  const isStacked = useStackedLayout();
  const { openLogin } = useAuthGate();
  const [method, setMethod] = useState<PaymentMethod>("energy");
  const shown = withProducts(lines, products);
  const totals = calcOrderTotals(shown);
  const rmb = formatShopRmb(totals.totalRmb);

  function logIn() {
    holdForLogin({ lines, fromCart });
    openLogin();
  }
  function confirm() {
    checkout.dismiss();
    if (told?.isGood) onClose();
  }
  async function submit() {
    const missing = await submitOrder({ method, lines, fromCart, address, totals });
    if (missing === "address") {
      openPage("shopAddress");
      showToast("请先填写收货地址");
    }
    if (missing === "phone") showToast("请填写 11 位手机号");
  }

  const footer = (
    <View style={styles.footer}>
      <View style={styles.totals}>
        <EnergyAmount amount={formatEnergyFull(totals.totalEnergy)} size={method === "energy" ? 20 : 14} />
        <AppText style={method === "energy" ? styles.text : styles.total}>{`应付 ${rmb}`}</AppText>
      </View>
      {isBusy ? (
        <BusyRow text="正在支付，请稍候…" style={styles.busy} />
      ) : (
        <Button
          fullWidth
          label={method === "energy" ? "能量支付并下单" : `支付宝支付 ${rmb}`}
          onPress={() => void submit()}
        />
      )}
    </View>
  );
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="确认订单">
      <PageFrame eyebrow="CHECKOUT" title="确认订单" onBack={onClose} footer={footer}>
        <AddressCard address={address} />
        <H5SectionHeader title="商品清单" />
        <View style={styles.lines}>
          {shown.map(({ product, quantity }) => {
            const { alipay } = priceOf(product, quantity);
            return (
              <View key={product.id} style={isStacked ? styles.stack : styles.line}>
                <AppText style={[styles.name, !isStacked && styles.grows]}>{`${product.name} ×${quantity}`}</AppText>
                {alipay === undefined ? null : <AppText style={styles.text}>{formatShopRmb(alipay)}</AppText>}
              </View>
            );
          })}
        </View>
        <H5SectionHeader title="支付方式" />
        <H5ChipGroup options={METHODS} value={method} onChange={setMethod} />
        {method === "energy" ? (
          <EnergyNote isGuest={isGuest} total={told?.isGood ? 0 : totals.totalEnergy} onLogin={logIn} />
        ) : (
          <AppText style={[styles.text, styles.notes]}>将打开支付宝完成付款，到账以支付宝通知为准</AppText>
        )}
        <ResultSheet told={told} doneLabel="完成" onConfirm={confirm} onClose={checkout.dismiss} />
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  address: { gap: Spacing.xs },
  name: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary },
  lines: { gap: Spacing.md },
  line: { flexDirection: "row", alignItems: "baseline", gap: Spacing.md },
  stack: { gap: 2 },
  grows: { flex: 1 },
  notes: { gap: Spacing.sm, marginTop: Spacing.md },
  warning: { flexDirection: "row", gap: Spacing.sm },
  warningText: { ...Typography.styles.secondary, flexShrink: 1, color: Colors.semantic.warning },
  footer: { gap: Spacing.sm },
  totals: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", justifyContent: "space-between" },
  total: { ...Typography.styles.metric, color: Colors.text.primary },
  busy: { justifyContent: "center" },
});
