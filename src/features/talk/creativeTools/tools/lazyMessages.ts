/** Said one after another to somebody who stays in bed. */
export const lazyMessages = [
  "🛌 再躺一会儿，也没关系",
  "☁️ 被窝说它舍不得你",
  "🐱 猫都没起，你急什么",
  "🌤️ 太阳可以自己先上班",
  "🫧 眼睛闭着也算早安",
  "🐢 慢一点，今天跑不掉",
  "🍞 面包还没烤好，不急",
  "🧦 袜子们也还在睡觉",
  "🌱 伸个懒腰，再想想",
] as const;
