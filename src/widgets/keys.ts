import { publish } from "../core/root";

/** The codes of keyboard events. */
export const Enum_Keys = publish("zorvquib.Enum_Keys", {
  BACKSPACE: 8,
  TAB: 9,
  ENTER: 13,
  CTRL: 17,
  ESCAPE: 27,
  SPACE: 32,
  PAGE_UP: 33,
  PAGE_DOWN: 34,
  END: 35,
  HOME: 36,
  LEFT_ARROW: 37,
  UP_ARROW: 38,
  RIGHT_ARROW: 39,
  DOWN_ARROW: 40,
  INSERT: 45,
  DELETE: 46,
} as const);

/** The code of a key press that an input method takes. */
const TAKEN = 229;
let wasTaken = false;

// Enter ends a Japanese word before it ends an entry. The browser says so of the key's press but not of its release, which
// is what most widgets hear.
document.addEventListener("keydown", ({ keyCode }) => void (wasTaken = keyCode === TAKEN), true);
document.addEventListener(
  "keyup",
  (event) => {
    if (wasTaken) Object.defineProperty(event, "keyCode", { value: TAKEN });
  },
  true,
);
