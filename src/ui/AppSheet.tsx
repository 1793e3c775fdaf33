/*
 * Draws a panel at the bottom of an AppModal, over a shade, with a heading, a body and an optional
 * footer. The caller's props go whole to Panel, which gives window, keyboard and part heights to
 * layoutSheet and draws by its answer. That answer settles whether heading and footer stand fixed
 * or scroll with the body, and how tall panel and body may grow. Shade, back request,
 * accessibility escape and, by default, the cross all end in `onClose`; nothing here changes
 * `visible`, so the sheet stays until the caller acts.
 */
import type { ReactNode } from "react";
import { Animated, type ModalProps, ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { getScreenHeight } from "@/platform/keyboard";
import { AppModal } from "./AppModal";
import { X } from "./lineIcons";
import { Pressable } from "./Pressable";
import { PressedPageContext } from "./pressing";
import { AppText } from "./reading/AppText";
import { useReadingWindow } from "./reading/ReadingPreferencesProvider";
import { Shade } from "./Shade";
import { useScreenShown } from "./screenShown";
import { useKeyboardHeight, useMeasured, useRise } from "./sheetHooks";
import { layoutSheet } from "./sheetLayout";
import { Borders, BorderWidth, Colors, Layout, Spacing, Typography } from "./theme";

export interface AppSheetProps {
  visible: boolean;
  onClose: () => void;
  /** The cross, where it does more than to put the sheet away. */
  onCross?: () => void;
  /**
   * Also the window's `aria-label`. Without it the heading leaves out subtitle, accessory and
   * cross as well, and just the visual can remain.
   */
  title?: string;
  subtitle?: string;
  /** A picture or emblem above the heading. */
  visual?: ReactNode;
  children?: ReactNode;
  /** Names the page that the sheet shows: each one begins at its top. */
  page?: number;
  /**
   * False puts the children in a plain view and fixes the panel at its greatest height, where
   * otherwise it grows with its content up to that limit. `page` is the key of the scroll view
   * alone: a new value remounts it, so children in it lose their local state too.
   */
  scrollable?: boolean;
  keyboardAvoiding?: boolean;
  /**
   * Comes after the body's own style and so wins over it. The scrolling body has side padding; the
   * fixed one has none, so its children bring their own.
   */
  contentStyle?: StyleProp<ViewStyle>;
  /**
   * Stands below the body, or at the end of the scrolled content when `layout.footerInline` is
   * set. An empty value such as null counts as no footer.
   */
  footer?: ReactNode;
  titleAccessory?: ReactNode;
  maxHeight?: number | `${number}%`;
  animationType?: ModalProps["animationType"];
}

/**
 * Passed to useMeasured for the handle and heading, whose real height is known only once
 * `onLayout` has run.
 */
const UNMEASURED_TOP = 96;
/**
 * Side of the cross's square. `balanced` pads the title row's other side by the same size plus one
 * gap, so the two have to change together.
 */
const CLOSE_SIZE = 44;

function SheetHeading({ title, subtitle, visual, titleAccessory, onClose, onCross = onClose }: AppSheetProps) {
  // Texts are centred only beneath a visual; the title row then also gets the `balanced` padding,
  // or the cross would push the title left of the middle.
  const centred = visual ? styles.centred : undefined;
  return (
    <View style={styles.heading}>
      {visual ? <View style={styles.visual}>{visual}</View> : null}
      {title ? (
        <View style={[styles.headingRow, visual ? styles.balanced : undefined]}>
          <AppText role="heading" style={[styles.title, centred]}>
            {title}
          </AppText>
          {titleAccessory}
          <Pressable role="button" aria-label="关闭" onPress={onCross} style={styles.close}>
            <X size={19} color={Colors.text.secondary} />
          </Pressable>
        </View>
      ) : null}
      {title && subtitle ? <AppText style={[styles.subtitle, centred]}>{subtitle}</AppText> : null}
    </View>
  );
}

/** What the sheet holds; it rises whenever its window is shown. */
function Panel(props: AppSheetProps) {
  const { onClose, children, contentStyle, footer, animationType = "slide" } = props;
  const { scrollable = true, keyboardAvoiding = false, maxHeight = "92%" } = props;
  // Reads what AppModal provides around its children, which is why Panel is a component of its
  // own: AppSheet itself renders outside that window. It follows the window really being shown,
  // not the caller's `visible`.
  const isShown = useScreenShown();
  const insets = useSafeAreaInsets();
  const { height: windowHeight, readingScale } = useReadingWindow();
  const keyboardHeight = useKeyboardHeight(isShown && keyboardAvoiding);
  // The heading is in this block only while it isn't inset, so the height reported here shrinks
  // when the heading moves into the scroll view.
  const [topBlockHeight, onTopLayout] = useMeasured(UNMEASURED_TOP);
  const [footerHeight, onFooterLayout] = useMeasured(0);
  // The inset heading and the inline footer are drawn in the scrolling branch alone, so both
  // answers depend on `scrollable` being passed on truthfully.
  const layout = layoutSheet({
    windowHeight,
    screenHeight: getScreenHeight(),
    keyboardHeight,
    keyboardAvoiding,
    readingScale,
    maxHeight,
    scrollable,
    hasFooter: Boolean(footer),
    topBlockHeight,
    footerHeight,
  });
  const rise = useRise(isShown, layout.panelMaxHeight);
  // Padding for whichever part is lowest: the footer if it is fixed, else the panel. With no
  // spacer, an inset of 34 and a room of 8 give 42; with a spacer beneath, the panel no longer
  // touches the screen's edge and the inset is left out.
  const bottom = (room: number) => ({ paddingBottom: layout.spacer > 0 ? Spacing.sm : insets.bottom + room });
  const hasFixedFooter = Boolean(footer) && !layout.footerInline;

  return (
    <View style={styles.root}>
      <Shade color="rgba(0,0,0,0.55)" onPress={onClose} />
      <Animated.View
        tabIndex={-1}
        onAccessibilityEscape={onClose}
        style={[
          styles.panel,
          { maxHeight: layout.panelMaxHeight },
          !scrollable && { height: layout.panelMaxHeight },
          !hasFixedFooter && bottom(Spacing.lg),
          animationType === "slide" && rise,
        ]}
      >
        <View onLayout={onTopLayout}>
          <View style={styles.handle} />
          {layout.headingInset ? null : <SheetHeading {...props} />}
        </View>
        {scrollable ? (
          <ScrollView
            key={props.page}
            style={{ maxHeight: layout.bodyMaxHeight }}
            contentContainerStyle={[styles.content, contentStyle]}
            showsVerticalScrollIndicator={false}
            bounces={false}
            keyboardShouldPersistTaps="handled"
            keyboardDismissMode="on-drag"
          >
            {layout.headingInset ? (
              <View style={styles.insetHeading}>
                <SheetHeading {...props} />
              </View>
            ) : null}
            {children}
            {layout.footerInline ? <View style={styles.inlineFooter}>{footer}</View> : null}
          </ScrollView>
        ) : (
          <View style={[styles.fixedBody, contentStyle]}>{children}</View>
        )}
        {hasFixedFooter ? (
          <View onLayout={onFooterLayout} style={[styles.footer, bottom(Spacing.sm)]}>
            {footer}
          </View>
        ) : null}
      </Animated.View>
      <View style={[styles.spacer, { height: layout.spacer }]} />
    </View>
  );
}

/** The app's bottom sheet. The caller owns its visibility; the sheet only says that the user wants it gone. */
export function AppSheet(props: AppSheetProps) {
  // For "slide" the window only fades, so the shade doesn't travel with the panel, which rises by
  // its own style. Other animation types go to the window unchanged and the panel gets no rise.
  const { visible, onClose, title, animationType = "slide" } = props;
  return (
    <AppModal
      visible={visible}
      transparent
      animationType={animationType === "slide" ? "fade" : animationType}
      onRequestClose={onClose}
      aria-label={title}
    >
      <PressedPageContext value={`${title} ${props.page}`}>
        <Panel {...props} />
      </PressedPageContext>
    </AppModal>
  );
}

/**
 * `insetHeading` takes back the content's side padding, since the heading brings the same padding
 * itself. The panel can take focus through its `tabIndex` of -1, and the outline width of 0 keeps
 * a browser from drawing a ring around it.
 */
const styles = StyleSheet.create({
  root: { flex: 1, justifyContent: "flex-end" },
  spacer: { pointerEvents: "none" },
  panel: {
    ...Layout.column,
    overflow: "hidden",
    outlineStyle: "solid",
    outlineWidth: 0,
    borderTopLeftRadius: 27,
    borderTopRightRadius: 27,
    ...Borders.dividerTop,
    backgroundColor: Colors.bg.card2,
  },
  handle: {
    alignSelf: "center",
    width: 36,
    height: 4,
    marginTop: 14,
    marginBottom: 16,
    borderRadius: 2,
    backgroundColor: Colors.border,
  },
  heading: { paddingHorizontal: Spacing.lg, paddingBottom: Spacing.sm },
  visual: { alignItems: "center", marginBottom: Spacing.md },
  headingRow: { flexDirection: "row", alignItems: "flex-start", gap: Spacing.sm },
  /** Keeps centred texts in the sheet's middle, beside the close button. */
  balanced: { paddingLeft: CLOSE_SIZE + Spacing.sm },
  title: {
    flex: 1,
    minWidth: 0,
    paddingTop: 9,
    ...Typography.styles.navigationTitle,
    fontFamily: Typography.fontFamily.brandBold,
    color: Colors.text.primary,
  },
  subtitle: {
    ...Typography.styles.secondary,
    fontFamily: Typography.fontFamily.body,
    color: Colors.text.muted,
  },
  centred: { textAlign: "center" },
  close: {
    width: CLOSE_SIZE,
    height: CLOSE_SIZE,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: CLOSE_SIZE / 2,
  },
  content: { paddingHorizontal: Spacing.lg, paddingTop: Spacing.sm, paddingBottom: Spacing.lg },
  insetHeading: { marginHorizontal: -Spacing.lg, marginBottom: Spacing.sm },
  inlineFooter: { marginTop: Spacing.md },
  fixedBody: { flex: 1, minHeight: 0 },
  footer: {
    paddingHorizontal: Spacing.lg,
    paddingTop: Spacing.md,
    borderTopWidth: BorderWidth.hairline,
    borderTopColor: Colors.border,
    backgroundColor: Colors.bg.card2,
  },
});
