const SHORT_ACKNOWLEDGEMENT =
  /^(?:嗯+|哦+|好的|好吧|好|谢谢|知道了|然后呢|继续|是吗|这样啊|还有呢|那后来呢)(?:[。！!？?，,\s]*(?:谢谢|知道了))?[。！!？?，,\s]*$/;

/** "Mm", "all right": it says nothing that anybody must hear. */
export const isMereAcknowledgement = (text: string): boolean => SHORT_ACKNOWLEDGEMENT.test(text.trim());
