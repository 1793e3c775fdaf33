/*
 * Holds the building blocks of the h5 pages: surface, hub row, chip group, confirm sheet and icon
 * tile. None of them keeps state: what is chosen or visible comes in by props, and a press goes
 * back out through a callback. They share one style sheet and one icon type, so an icon that fits
 * one block fits the others.
 */
import type { ComponentType, ReactNode } from "react";
import { type StyleProp, View, type ViewStyle } from "react-native";
import { AppSheet } from "../AppSheet";
import { Button } from "../Button";
import { Check, ChevronRight } from "../lineIcons";
import { Pressable } from "../Pressable";
import { AppText } from "../reading/AppText";
import { choiceState } from "../spoken";
import { Colors } from "../theme";
import { h5Styles } from "./styles";

/**
 * All props are optional, so the block that draws the icon decides on size, colour and stroke, and
 * the caller passes just the component.
 */
export type KitIcon = ComponentType<{ size?: number; color?: string; strokeWidth?: number; active?: boolean }>;

export const H5Surface = ({ children, style }: { children?: ReactNode; style?: StyleProp<ViewStyle> }) => (
  <View style={[h5Styles.surface, style]}>{children}</View>
);

interface HubRowProps {
  Icon: KitIcon;
  title: string;
  caption?: string;
  onPress?: () => void;
  /** Stands at the right end in place of the chevron, also when it draws nothing. */
  right?: ReactNode;
  /**
   * Changes the colour of icon and title only; asking for confirmation is up to the handler.
   */
  destructive?: boolean;
}

export function H5HubRow({ Icon, title, caption, onPress, right, destructive }: HubRowProps) {
  // A chevron promises that a press leads somewhere, so a row without a handler gets none. Passing
  // null as the right part removes it from a pressable row too, because only undefined falls back
  // to it.
  const chevron = onPress ? <ChevronRight size={16} color={Colors.text.muted} strokeWidth={1.7} /> : null;
  const content = (
    <>
      <View style={h5Styles.iconMark}>
        <Icon size={18} strokeWidth={1.7} color={destructive ? Colors.semantic.error : Colors.brand.primaryLight} />
      </View>
      <View style={h5Styles.hubTexts}>
        <AppText style={[h5Styles.hubTitle, destructive && { color: Colors.semantic.error }]}>{title}</AppText>
        {caption ? <AppText style={h5Styles.hubCaption}>{caption}</AppText> : null}
      </View>
      {right === undefined ? chevron : right}
    </>
  );
  // Without a handler the row is a plain view, so it neither reacts to touch nor is announced as a
  // button.
  if (!onPress) return <View style={h5Styles.hubRow}>{content}</View>;
  return (
    <Pressable
      role="button"
      aria-label={title}
      onPress={onPress}
      style={({ pressed }) => [h5Styles.hubRow, pressed && h5Styles.pressed]}
    >
      {content}
    </Pressable>
  );
}

interface ChipGroupProps<T extends string> {
  options: readonly { value: T; label: string }[];
  /** A list when several may be chosen. */
  value: T | "" | readonly T[];
  /**
   * Receives the pressed value alone, also when it is already selected. With a list, the caller
   * works out whether to add or remove it.
   */
  onChange: (value: T) => void;
  disabled?: boolean;
  /** Chips as wide as the row allows, for the question that matters most. */
  wide?: boolean;
}

export function H5ChipGroup<T extends string>({ options, value, onChange, disabled, wide }: ChipGroupProps<T>) {
  return (
    <View style={h5Styles.chips}>
      {options.map((option) => {
        // The type check matters because strings have includes as well: with the value "weekend",
        // an option "week" would wrongly count as selected. A single value is therefore compared
        // as a whole.
        const isSelected = typeof value === "string" ? option.value === value : value.includes(option.value);
        return (
          <Pressable
            key={option.value}
            role="button"
            {...choiceState(isSelected)}
            disabled={disabled}
            onPress={() => onChange(option.value)}
            style={({ pressed }) => [
              h5Styles.chip,
              wide && h5Styles.wideChip,
              isSelected && h5Styles.chipSelected,
              pressed && h5Styles.pressed,
            ]}
          >
            {isSelected ? <Check size={12} strokeWidth={2} color={Colors.brand.primaryLight} /> : null}
            <AppText style={[h5Styles.chipLabel, isSelected && h5Styles.chipLabelSelected]}>{option.label}</AppText>
          </Pressable>
        );
      })}
    </View>
  );
}

interface ConfirmSheetProps {
  visible: boolean;
  title: string;
  subtitle?: string;
  confirmLabel: string;
  onConfirm: () => void;
  onClose: () => void;
  children?: ReactNode;
}

/**
 * Everything but the label and the handler goes straight to the sheet. Confirming calls onConfirm
 * and nothing else, so the caller has to hide the sheet through visible.
 */
export function H5ConfirmSheet({ confirmLabel, onConfirm, ...sheet }: ConfirmSheetProps) {
  return <AppSheet {...sheet} footer={<Button label={confirmLabel} onPress={onConfirm} fullWidth />} />;
}

interface IconTileProps {
  Icon: KitIcon;
  title: string;
  caption?: string;
  onPress?: () => void;
  /** The tile has no frame: it is one of several ways side by side. */
  plain?: boolean;
  /** What stands on the icon's corner. */
  badge?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/**
 * The caller's style comes after the tile's own and can override it, but the pressed style comes
 * last so that a touch still shows. The badge follows the icon inside the same box, which puts it
 * on top.
 */
export function H5IconTile({ Icon, title, caption, onPress, plain, badge, style }: IconTileProps) {
  return (
    <Pressable
      role="button"
      aria-label={title}
      onPress={onPress}
      style={({ pressed }) => [h5Styles.iconTile, plain && h5Styles.plainTile, style, pressed && h5Styles.pressed]}
    >
      <View style={h5Styles.iconMark}>
        <Icon size={19} strokeWidth={1.7} color={Colors.brand.primaryLight} active />
        {badge}
      </View>
      <AppText style={plain ? h5Styles.plainTileTitle : h5Styles.tileTitle}>{title}</AppText>
      {caption ? <AppText style={h5Styles.tileCaption}>{caption}</AppText> : null}
    </Pressable>
  );
}
