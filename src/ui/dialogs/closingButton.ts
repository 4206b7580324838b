import type { ButtonConfig } from "./Dialog";

/**
 * A copy of the button whose click also ends its dialog, unless the button's own handler answers false. That handler
 * runs on `receiver`, the button by default.
 */
export function closingButton(button: ButtonConfig, close: (event?: any) => void, receiver?: object): ButtonConfig {
  const { onclick } = button;
  return {
    ...button,
    onclick(event) {
      if (onclick?.call(receiver ?? this, event) === false) return false;
      close(event);
      return undefined;
    },
  };
}
