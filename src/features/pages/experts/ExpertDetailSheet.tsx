/*
 * Shows one expert's public details on a sheet: picture, name, title, introduction and three
 * groups of tags. The expert is handed over whole by whoever opens the page, so nothing is loaded
 * here.
 */
import { StyleSheet, View } from "react-native";
import {
  AppSheet,
  AppText,
  Button,
  Colors,
  H5SectionHeader,
  h5Styles,
  type PageProps,
  Radius,
  Spacing,
  Typography,
} from "@/ui";
import { ExpertAvatar } from "./ExpertAvatar";

/**
 * The text of a tag is its key too, so the tags within one group must differ from each other.
 */
function Tags({ title, tags }: { title: string; tags: readonly string[] }) {
  // An empty group leaves out its heading as well, so no title stands over nothing.
  if (!tags.length) return null;
  return (
    <View>
      <H5SectionHeader title={title} />
      <View style={styles.tags}>
        {tags.map((tag) => (
          <AppText key={tag} style={styles.tag}>
            {tag}
          </AppText>
        ))}
      </View>
    </View>
  );
}

export default function ExpertDetailSheet({ visible, onClose, expert }: PageProps<"expertDetail">) {
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="专家详情"
      subtitle="擅长领域与公开服务信息"
      scrollable
      footer={<Button label="关闭" variant="ghost" fullWidth onPress={onClose} />}
    >
      <View style={styles.head}>
        <ExpertAvatar expert={expert} size={64} />
        <AppText style={h5Styles.cardTitle}>{expert.name}</AppText>
        <AppText style={styles.text}>{expert.title}</AppText>
      </View>
      <AppText style={styles.intro}>{expert.intro}</AppText>
      <Tags title="服务方式" tags={expert.serviceMethods} />
      <Tags title="擅长领域" tags={expert.specialties} />
      <Tags title="服务数据" tags={[`费用 ${expert.price}`]} />
    </AppSheet>
  );
}

/**
 * On iOS the background of a text follows the rounded corners only when overflow is hidden, so the
 * pills need it.
 */
const styles = StyleSheet.create({
  head: { alignItems: "center", gap: Spacing.xs, marginBottom: Spacing.lg },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary },
  intro: { ...Typography.styles.body, color: Colors.text.primary },
  tags: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  tag: {
    ...Typography.styles.secondary,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.xs,
    borderRadius: Radius.pill,
    overflow: "hidden",
    color: Colors.brand.primaryLight,
    backgroundColor: Colors.brand.primaryGlow,
  },
});
