import Svg, { Path } from "react-native-svg";

const BUBBLES =
  "M9.2 3.4C4.9 3.4 1.4 6.3 1.4 9.9c0 2 1.1 3.8 2.9 5l-.7 2.3 2.7-1.4c.9.3 1.9.4 2.9.4h.4a5.6 5.6 0 0 1-.2-1.5c0-3.4 3.2-6.1 7.1-6.1h.5C16.2 5.6 13 3.4 9.2 3.4ZM6.6 6.9a1 1 0 1 1 0 2.1 1 1 0 0 1 0-2.1Zm5.2 0a1 1 0 1 1 0 2.1 1 1 0 0 1 0-2.1ZM22.6 14.8c0-3-2.9-5.3-6.3-5.3s-6.3 2.4-6.3 5.3 2.9 5.3 6.3 5.3c.8 0 1.5-.1 2.2-.3l2.1 1.1-.6-1.8c1.6-1 2.6-2.5 2.6-4.3Zm-8.4-2.4a.9.9 0 1 1 0 1.7.9.9 0 0 1 0-1.7Zm4.2 0a.9.9 0 1 1 0 1.7.9.9 0 0 1 0-1.7Z";

export const WeChatLogo = ({ size = 28, color = "#FFFFFF" }: { size?: number; color?: string }) => (
  <Svg width={size} height={size} viewBox="0 0 24 24">
    <Path d={BUBBLES} fill={color} fillRule="evenodd" />
  </Svg>
);
