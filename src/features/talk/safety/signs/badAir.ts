/** A heater, a stove or a hot shower, and more than one who feels ill: "my husband feels sick, too" is no heart, nor the supper. */
const HEATED = /洗[了完着个]*澡|冲[了完着个]*澡|热水器|壁挂炉|[烧炭煤]炉|炉子|炭火|烧炭|煤球|蜂窝煤|发电机/u;
const FEELS_ILL = /晕|头[好很有点]*[疼痛]|恶心|想吐|吐了|腿软|没劲/u;
const SEVERAL_ILL =
  /(?:[他她]们?|[公婆爸妈哥姐弟妹爷奶友]|孩子|娃)也[^，,。]{0,4}(?:晕|头|恶心|吐|没劲)|(?:[俩都]|全家|一家)[^，,。]{0,4}(?:晕|头疼|头痛|恶心|吐|没劲|难受)/u;

export const sharesBadAir = (told: string): boolean =>
  HEATED.test(told) && FEELS_ILL.test(told) && SEVERAL_ILL.test(told);
