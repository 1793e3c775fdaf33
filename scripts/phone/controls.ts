import type { Phone } from "../../simulator/phone";

/** Something that is so or not, as the phone tells it. */
interface Switch {
  name: string;
  hint?: string;
  isOn(phone: Phone): boolean;
  set(phone: Phone, isOn: boolean): void;
}

interface Action {
  name: string;
  hint?: string;
  run(phone: Phone): void;
}

export interface Row {
  name: string;
  controls: readonly (Switch | Action)[];
}

/** A part of the page that `index.html` names. */
export const the = <Part extends HTMLElement>(id: string) => document.getElementById(id) as Part;

export const frame = the<HTMLIFrameElement>("app");

/** The phone around the app, once the app runs. */
export const findPhone = (): Phone | undefined => (frame.contentWindow as (Window & { phone?: Phone }) | null)?.phone;

export function make<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  fields: Partial<HTMLElementTagNameMap[Tag]> = {},
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const element = Object.assign(document.createElement(tag), fields);
  element.append(...children);
  return element;
}

/** Shows rows of controls, and answers what draws them anew: devices also change by themselves. */
export function showRows(place: string, rows: readonly Row[]): () => void {
  const drawn = rows.flatMap(({ name, controls }) => {
    const buttons = controls.map((control) => {
      const press = () => {
        const phone = findPhone();
        if (!phone) return;
        if ("run" in control) control.run(phone);
        else control.set(phone, !control.isOn(phone));
        draw();
      };
      const button = make(
        "button",
        { type: "button", onclick: press, title: control.hint ?? "", ariaLabel: `${name}: ${control.name}` },
        control.name,
      );
      return { control, button };
    });
    const row = make(
      "div",
      { className: "row" },
      make("span", {}, name),
      make("div", {}, ...buttons.map(({ button }) => button)),
    );
    the(place).append(row);
    return buttons;
  });
  function draw(): void {
    const phone = findPhone();
    for (const { control, button } of drawn) {
      button.disabled = !phone;
      if (phone && "isOn" in control) button.ariaPressed = String(control.isOn(phone));
    }
  }
  draw();
  return draw;
}
