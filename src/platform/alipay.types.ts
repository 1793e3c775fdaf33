/** How a payment ended: "9000" is paid, "6001" ended by the user; of any other code only the shop's server can tell. */
export interface AlipayAnswer {
  resultStatus: string;
  memo: string;
}

export interface AlipayModule {
  /** Opens Alipay with an order that the server has signed. */
  pay(orderString: string): Promise<AlipayAnswer>;
}
