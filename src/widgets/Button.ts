/** A button for pages with a mouse, and the configurations that its looks are made from. */

import { configure, type Props, scriptClass } from "../core/classes";
import type { DomEvent, MarkupMethods } from "./_HasMarkup";
import { css } from "./css";
import { dom } from "./dom";
import { slot } from "./slot";
import { isOff } from "./touch/taps";
import { Widget } from "./Widget";

type Click = (event: DomEvent) => unknown;

/** The caller's own members win over everything but the style classes, which are joined. */
function newButton(baseClass: string, text: string, onclick: Click | undefined, props: Props, extra?: Props): Props {
  const { cssClass } = props;
  delete props.cssClass;
  const config = configure(Button, { cssClass: cssClass ? `${baseClass} ${cssClass}` : baseClass, text }, extra);
  if (onclick) config.onclick = onclick;
  return Object.assign(config, props);
}

@scriptClass("zorvquib.Button")
export class Button extends Widget {
  /** Markup; the blank keeps the height of a line. */
  text = "&nbsp;";
  title = "";
  iconClass = "";
  innerIconClass = "";
  selected = false;
  /** A field may take over what was typed only when it loses the focus, and a finger's press acts before that. */
  endsTyping = false;
  textNode?: HTMLElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-Button {@cssClass} {@iconClass}" title="{@title}" style="{@cssText}" zorvAttach:touchstart,click,mousedown,mouseup><div class="zorvquib-Button-text {@innerIconClass}"></div></div>`;
  override markupSlots = {
    textNode: slot(0),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onwidthChange: Widget.widthMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
    onselectedChange(this: Button) {
      css.toggleClass(this.domNode!, "selected", this.selected);
    },
    ontextChange(this: Button) {
      this.textNode!.innerHTML = this.text ?? "";
    },
    ontitleChange(this: Button) {
      this.domNode!.title = this.title ?? "";
    },
  };

  onclick(_event: DomEvent): boolean | void {}

  override captureDomEvent(name: string, hWin: Window, event?: any, config?: any): void {
    if (name === "touchend") {
      // First: the button may move when what was typed has become a value.
      if (isOff(this.domNode, dom.firstChangedTouch(hWin, event))) return;
      this.endTyping();
    }
    super.captureDomEvent(name, hWin, event, config);
  }

  /** Comes first, since the button may be disabled until then. */
  protected endTyping(): void {
    if (this.endsTyping) (document.activeElement as HTMLElement | null)?.blur();
  }

  /** In a touch app a click arrives as the end of a touch. */
  _ontouchend(event: DomEvent): boolean | void {
    return this.runHandlers("click", event);
  }

  _oniconClassChange({ value, valueWas }: { value: string; valueWas: string }): void {
    if (!this.hasRendered) return;
    for (const [names, isOn] of [
      [valueWas, false],
      [value, true],
    ] as const) {
      for (const name of (names ?? "").split(/\s+/).filter(Boolean)) this.domNode!.classList.toggle(name, isOn);
    }
  }

  /** An icon without text. */
  static newIconButton(title: string, cssClass: string, onclick: Click, bindings?: object, props?: Props): Props {
    const config = configure(Button, { title, cssClass, text: "" }, { onclick });
    if (bindings) config.bindings = bindings;
    return Object.assign(config, props);
  }

  static newWebButton(text: string, onclick?: Click, isHot?: boolean, props: Props = {}): Props {
    return newButton(isHot ? "zorvquib-WebButton hot" : "zorvquib-WebButton", text, onclick, props, {
      endsTyping: true,
    });
  }

  /** Glows in the given colour while it is pressed. */
  static newInteractiveButton(text: string, onclick?: Click, shadowColour?: string, props: Props = {}): Props {
    const extra: Props = { glowClass: "glow" };
    if (shadowColour && (dom.isFF || dom.isWK)) {
      extra.onmousedown = function (this: Button) {
        css.applyShadow(this.domNode!, 0, 0, 10, shadowColour);
      };
      extra.onmouseup = function (this: Button) {
        css.removeShadow(this.domNode!);
      };
    }
    return newButton("zorvquib-InteractiveButton", text, onclick, props, extra);
  }

  static newActionButton(text: string, onclick?: Click, props?: Props): Props {
    const config = Button.newWebButton(text, onclick, false, props);
    config.cssClass += " action-button";
    return config;
  }
}
