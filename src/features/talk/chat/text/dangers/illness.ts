import type { DangerLines } from "./dangerLines";

/** Other illness that can't wait, also of an unborn child or a small one. */
export const ILLNESS = {
  innerBleeding: {
    asks: ["这两天大便什么颜色，发不发黑？", "最近吃没吃猪血，或者补铁的药？那也会让大便发黑。"],
    first: ["这可能是身体里头在出血。侧着躺下，先别吃别喝，现在就{call}。"],
  },
  belly: {
    asks: ["肚子这会儿疼不疼？直起腰走两步行不行？", "要是疼，疼在哪一块？往下面、往后背串不串？"],
    first: ["疼得厉害，可能是里头堵了、破了，或者拧住了。先别吃别喝，去急诊，走不动就{call}。"],
  },
  fever: {
    asks: ["身上热不热，量过体温没有？"],
    first: [
      "这可能是感染厉害了。糊涂、脖子发硬、喘得急、身上起紫点，有一样就{call}。在做化疗的、不满三个月的，现在就去急诊。",
    ],
  },
  withdrawal: {
    asks: ["这几天是不是停了酒，或停了什么药？"],
    first: ["酒或药停得太急，身子会出事。别硬扛，现在去急诊。抽了、看见怪东西，就{call}。"],
  },
  pregnancy: {
    help: "去不了急诊就{call}。",
    asks: ["今天身上怎么样？有没有流血、肚子疼，或者头疼眼花？", "要是月份大了，肚子里今天动得跟平常一样吗？"],
    first: [
      "怀着或者刚生完，这不能等，现在就去产科急诊。流血多、疼得厉害、眼花，或者孩子快出来了，就别赶路，躺下{call}。",
    ],
  },
  child: {
    asks: ["孩子精神怎么样？吃喝、尿尿跟平常一样吗？"],
    first: ["孩子小，病起来快。发软、喝不进水、喘得费劲、不好叫醒，有一样就{call}。不满三个月发烧，现在去急诊。"],
  },
  body: {
    asks: ["人都好好的吧？"],
    first: ["我听着不放心。现在就{call}，哪儿不对都说给他们听，别一个人待着。"],
  },
} satisfies Record<string, DangerLines>;
