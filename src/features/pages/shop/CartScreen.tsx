import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import {
  calcOrderTotals,
  MOST_OF_ONE,
  removeFromCart,
  updateCartQuantity,
  withProducts,
} from "@/features/play/shop/cart";
import { formatShopRmb } from "@/features/play/shop/catalogue";
import { shop } from "@/features/play/shop/shopState";
import type { CartProductLine } from "@/features/play/shop/types";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import {
  AppModal,
  AppText,
  BusyRow,
  Button,
  Colors,
  EmptyState,
  EnergyAmount,
  h5Styles,
  openPage,
  PageFrame,
  type PageProps,
  Pressable,
  Spacing,
  StepButton,
  showToast,
  Typography,
  useStackedLayout,
} from "@/ui";
import { Trash2 } from "@/ui/lineIcons";
import { Price } from "./Price";
import { ProductImageSlide } from "./ProductImageSlide";
import { useCatalogue } from "./useCatalogue";

const change = (step: Promise<void>) => void step.catch(() => showToast("没有存下来，请再试一次"));

function Line({ line: { product, quantity }, onOpen }: { line: CartProductLine; onOpen: () => void }) {
  const { id, name } = product;
  return (
    <View style={styles.card}>
      <View style={styles.product}>
        <Pressable role="button" aria-label={`查看${name}`} onPress={onOpen}>
          <ProductImageSlide product={product} height={88} style={styles.thumbnail} />
        </Pressable>
        <View style={styles.texts}>
          <AppText numberOfLines={2} style={styles.name}>
            {name}
          </AppText>
          <Price product={product} size={14} />
        </View>
      </View>
      <View style={styles.quantity}>
        <StepButton label={`减少${name}`} isBack onStep={() => change(updateCartQuantity(id, quantity - 1))} />
        <AppText aria-label={`${quantity} 件`} style={styles.count}>
          {quantity}
        </AppText>
        <StepButton
          label={`增加${name}`}
          disabled={quantity >= MOST_OF_ONE}
          onStep={() => change(updateCartQuantity(id, quantity + 1))}
        />
        <Pressable
          role="button"
          aria-label={`移除${name}`}
          onPress={() => change(removeFromCart(id))}
          style={({ pressed }) => [styles.remove, pressed && h5Styles.pressed]}
        >
          <Trash2 size={18} strokeWidth={1.7} color={Colors.text.muted} />
        </Pressable>
      </View>
    </View>
  );
}

export default function CartScreen({ visible, onClose }: PageProps<"shopCart">) {
  const { products, state, reload } = useCatalogue(visible);
  const cart = useStored(shop, (value) => value.cart);
  const isStacked = useStackedLayout();
  const lines = withProducts(cart, products);
  const { totalEnergy, totalRmb } = calcOrderTotals(lines);
  function openProduct(productId: string) {
    onClose();
    openPage("shopProduct", { productId });
  }
  function checkOut() {
    onClose();
    openPage("checkout", {
      lines: lines.map(({ product, quantity }) => ({ productId: product.id, quantity })),
      fromCart: true,
    });
  }
  /** Of goods whose names the phone doesn't know yet, the cart isn't empty. */
  const isUnknown = cart.length > 0 && !products.length;

  function empty() {
    if (isUnknown && state === "loading") return <BusyRow text="正在读取商品…" />;
    if (isUnknown && state === "failed") {
      return (
        <EmptyState
          icon="shop"
          title="没有连上商城"
          subtitle="购物车里的商品还在，请检查网络后再试"
          actionLabel="重新加载"
          onAction={reload}
        />
      );
    }
    return (
      <EmptyState
        icon="shop"
        title="购物车是空的"
        subtitle="去Velmo推荐挑挑好物吧"
        actionLabel="去逛商城"
        onAction={() => {
          onClose();
          openPage("shop");
        }}
      />
    );
  }

  const footer = (
    <View style={isStacked ? styles.stack : styles.footer}>
      <View style={!isStacked && styles.texts}>
        <EnergyAmount amount={formatEnergyFull(totalEnergy)} size={16} />
        <AppText style={styles.total}>{`合计 ${formatShopRmb(totalRmb)}`}</AppText>
      </View>
      <Button label="去结算" onPress={checkOut} style={styles.action} />
    </View>
  );
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="购物车">
      <PageFrame
        eyebrow="SLEEP SHOP"
        title="购物车"
        onBack={onClose}
        rows={lines.map((line) => (
          <Line key={line.product.id} line={line} onOpen={() => openProduct(line.product.id)} />
        ))}
        footer={lines.length ? footer : null}
      >
        {lines.length ? null : empty()}
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.md, marginBottom: Spacing["2xl"] },
  product: { flexDirection: "row", gap: Spacing.md },
  thumbnail: { width: 88, borderRadius: 8 },
  texts: { flex: 1, minWidth: 0, gap: Spacing.xs },
  name: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  quantity: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  count: { ...Typography.styles.rowTitle, minWidth: 32, textAlign: "center", color: Colors.text.primary },
  remove: { width: 44, height: 44, alignItems: "center", justifyContent: "center", marginLeft: "auto" },
  footer: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  stack: { gap: Spacing.sm },
  total: { ...Typography.styles.secondary, color: Colors.text.secondary },
  action: { minWidth: 104 },
});
