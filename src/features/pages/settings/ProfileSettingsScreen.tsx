/*
 * Lets the user edit avatar, name, body data, bio and sleep type, and hands one finished profile
 * to the caller on save. The form is not copied into state: each render opens it from the current
 * profile and lays the touched fields on top, so both editors read the same form and write through
 * the same patch function. Saving first checks new name and bio text for signs of danger, and a
 * hit stops that press. Otherwise the form is turned back into a profile, passed on, and the page
 * goes back.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { SLEEP_TYPE_OPTIONS, type UserProfile } from "@/features/user/profile/types";
import { alert } from "@/platform/alert";
import { pickPicture } from "@/platform/imagePicker";
import {
  AppText,
  AppTextInput,
  Button,
  Colors,
  choiceState,
  H5ChipGroup,
  H5SectionHeader,
  h5Styles,
  PageFrame,
  Pressable,
  Spacing,
  Typography,
  UserAvatar,
  useStackedLayout,
} from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";
import { Camera } from "@/ui/lineIcons";
import { AVATAR_EMOJIS, closeProfileForm, GENDER_CHOICES, openProfileForm, type ProfileForm } from "./profileForm";

/**
 * These name the form fields that hold numbers as text while they are edited. "as const" keeps
 * each name a literal type, so that form[field] is checked against ProfileForm instead of being
 * indexed by a plain string.
 */
const BODY_FIELDS = [
  { field: "height", label: "身高 cm", placeholder: "170" },
  { field: "weight", label: "体重 kg", placeholder: "65" },
  { field: "age", label: "年龄", placeholder: "30" },
] as const;

interface EditorProps {
  form: ProfileForm;
  /**
   * Takes only the changed fields. Sending a whole form would mark every field as touched and shut
   * out later profile changes.
   */
  set: (patch: Partial<ProfileForm>) => void;
}

function AvatarEditor({ form, set }: EditorProps) {
  // Shared by the picture and the upload button. A falsy result leaves the form as it is, so the
  // avatar shown before stays.
  async function pick() {
    const picked = await pickPicture();
    // "refused" is a non-empty string, so it has to be ruled out before the truthy test below,
    // which would otherwise store it as the picture's address.
    if (picked === "refused") alert("需要相册权限", "请在系统设置中允许访问相册");
    else if (picked) set({ avatarUri: picked });
  }
  return (
    <View style={styles.card}>
      <View style={styles.avatarRow}>
        <Pressable role="button" aria-label="更换头像" onPress={pick}>
          <UserAvatar avatar={form.avatar} avatarUri={form.avatarUri} gender={form.gender} size={72} />
        </Pressable>
        <View style={styles.avatarActions}>
          <Pressable role="button" onPress={pick} style={styles.upload}>
            <Camera size={16} color={Colors.brand.primaryLight} />
            <AppText style={styles.link}>上传头像</AppText>
          </Pressable>
          {form.avatarUri ? (
            <Pressable role="button" onPress={() => set({ avatarUri: undefined })} style={styles.restore}>
              <AppText style={styles.link}>恢复 emoji</AppText>
            </Pressable>
          ) : null}
        </View>
      </View>
      <AppText style={styles.label}>头像与称呼</AppText>
      <View style={styles.emojis}>
        {AVATAR_EMOJIS.map((emoji) => {
          // A photo outranks the emoji, so no emoji is marked while avatarUri is set, even though
          // form.avatar still holds one. That kept emoji is what shows again once the photo is
          // removed. Pressing an emoji sets it and clears the photo in one patch.
          const isSelected = !form.avatarUri && emoji === form.avatar;
          return (
            <Pressable
              key={emoji}
              role="button"
              aria-label={emoji}
              {...choiceState(isSelected)}
              onPress={() => set({ avatar: emoji, avatarUri: undefined })}
              style={[styles.emoji, isSelected && styles.selected]}
            >
              <DrawnEmoji
                emoji={emoji}
                size={22}
                color={isSelected ? Colors.brand.primaryLight : Colors.text.secondary}
              />
            </Pressable>
          );
        })}
      </View>
    </View>
  );
}

function BasicsEditor({ form, set }: EditorProps) {
  // When stacked, the number fields go in a column and drop their flex share, which is meant for
  // dividing a row's width.
  const isStacked = useStackedLayout();
  return (
    <View style={styles.card}>
      <AppText style={styles.label}>昵称</AppText>
      <AppTextInput
        aria-label="昵称"
        value={form.nickname}
        onChangeText={(nickname) => set({ nickname })}
        placeholder="输入昵称"
        placeholderTextColor={Colors.text.muted}
        maxLength={12}
        style={h5Styles.field}
      />
      <AppText style={styles.label}>性别</AppText>
      <H5ChipGroup options={GENDER_CHOICES} value={form.gender} onChange={(gender) => set({ gender })} />
      <AppText style={styles.label}>身体资料</AppText>
      <View style={[styles.numbers, isStacked && styles.numbersStacked]}>
        {BODY_FIELDS.map(({ field, label, placeholder }) => (
          <View key={field} style={!isStacked && styles.number}>
            <AppText style={styles.caption}>{label}</AppText>
            <AppTextInput
              aria-label={label}
              value={form[field]}
              onChangeText={(text) => set({ [field]: text })}
              placeholder={placeholder}
              placeholderTextColor={Colors.text.muted}
              keyboardType="number-pad"
              inputMode="numeric"
              returnKeyType="done"
              maxLength={3}
              style={[h5Styles.field, styles.centred]}
            />
          </View>
        ))}
      </View>
    </View>
  );
}

interface Props {
  profile: UserProfile;
  onBack: () => void;
  /**
   * Returns nothing to wait for: the screen goes back right after the call, so telling the user of
   * a failed save is up to the caller.
   */
  onSave: (profile: UserProfile) => void;
}

export function ProfileSettingsScreen({ profile, onBack, onSave }: Props) {
  // What the user has touched stays, whatever a sync brings meanwhile.
  const [touched, setTouched] = useState<Partial<ProfileForm>>({});
  // The order decides who wins: touched fields come last. A key that is present with the value
  // undefined also wins, which is how removing the photo works: { avatarUri: undefined } hides the
  // profile's own picture, while a missing key would let it through.
  const form = { ...openProfileForm(profile), ...touched };
  // Merges into the latest state rather than the rendered one, because the picture picker calls
  // this after a wait, when other fields may have changed.
  const set = (patch: Partial<ProfileForm>) => setTouched((current) => ({ ...current, ...patch }));
  // The new words that were checked last. It starts empty, which equals the result for an
  // unchanged name and bio, so such a save passes without a check.
  const [heard, setHeard] = useState("");

  /** Others read the user's name and words, and may not answer in time: help comes first, the next press saves. */
  function isHeldForHelp(): boolean {
    // Only text that differs from the stored name and bio is checked. With the name changed from
    // 小周 to 小舟 and the bio as before, words is just "小舟"; with both changed they are joined by a
    // comma.
    const words = [form.nickname, form.bio]
      .filter((text) => ![profile.nickname, profile.bio].includes(text))
      .join("，");
    // Lets the second press through when the words are the same. If the user edits them in
    // between, they differ from heard and are checked afresh.
    if (words === heard) return false;
    // Must be noted before the check can return true, or each further press would be held as well.
    setHeard(words);
    if (hearDanger(words)) return true;
    // Not awaited, so its answer cannot hold this save; only the direct check above can.
    void hearWithSecondEar(words);
    return false;
  }

  function save() {
    if (isHeldForHelp()) return;
    // The profile goes in beside the form, whose number fields are still text at this point.
    onSave(closeProfileForm(form, profile));
    onBack();
  }

  return (
    <PageFrame
      eyebrow="账户与偏好"
      title="个人资料"
      onBack={onBack}
      trailing={<Button label="保存" size="sm" onPress={save} />}
    >
      <AvatarEditor form={form} set={set} />
      <H5SectionHeader title="基本资料" />
      <BasicsEditor form={form} set={set} />
      <H5SectionHeader title="陪伴偏好" />
      <View style={styles.card}>
        <AppText style={styles.label}>个人简介</AppText>
        <AppTextInput
          aria-label="个人简介"
          value={form.bio}
          onChangeText={(bio) => set({ bio })}
          placeholder="写一句介绍自己…"
          placeholderTextColor={Colors.text.muted}
          multiline
          maxLength={80}
          style={[h5Styles.field, h5Styles.longField]}
        />
        <AppText style={styles.label}>睡眠类型</AppText>
        <H5ChipGroup
          options={SLEEP_TYPE_OPTIONS.map((value) => ({ value: value as string, label: value }))}
          value={form.sleepType}
          onChange={(sleepType) => set({ sleepType })}
        />
      </View>
    </PageFrame>
  );
}

const { body, bodyMedium } = Typography.fontFamily;
/**
 * The zero minWidth on number lets the three fields shrink to equal shares of the row instead of
 * being kept wide by their content.
 */
const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  avatarRow: { flexDirection: "row", alignItems: "center", gap: Spacing.lg },
  avatarActions: { flex: 1, alignItems: "flex-start" },
  upload: { flexDirection: "row", alignItems: "center", gap: 6, minHeight: 44 },
  restore: { minHeight: 44, justifyContent: "center" },
  link: { ...Typography.styles.secondaryAction, fontFamily: bodyMedium, color: Colors.brand.primaryLight },
  label: { ...Typography.styles.secondary, fontFamily: bodyMedium, color: Colors.text.secondary },
  caption: { ...Typography.styles.caption, fontFamily: body, marginBottom: 4, color: Colors.text.muted },
  emojis: { flexDirection: "row", flexWrap: "wrap", gap: 10 },
  emoji: {
    width: 46,
    height: 46,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1,
    borderColor: "transparent",
    borderRadius: 23,
    backgroundColor: Colors.bg.card2,
  },
  selected: { borderColor: Colors.brand.primary, backgroundColor: Colors.brand.primaryGlow },
  numbers: { flexDirection: "row", gap: Spacing.sm },
  numbersStacked: { flexDirection: "column" },
  number: { flex: 1, minWidth: 0 },
  centred: { textAlign: "center" },
});
