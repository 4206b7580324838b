/** Test support: the number and date tables of some locales, as the server sends them. */
import { locales } from "./locales";

const { datetime, number } = locales;

const TABLES = {
  English: { datetime, number },
  German: {
    datetime: {
      ...datetime,
      DATEINPUTFORMATS: ["d.M.yy", "d.M.yyyy", "d. MMM yyyy"],
      TIMEINPUTFORMATS: ["H:mm", "H:mm:ss"],
      DATEOUTPUTFORMAT: "dd.MM.yyyy",
      TIMEOUTPUTFORMAT: "HH:mm:ss",
      MONTHNAME_SHORT: ["Jan", "Feb", "Mär", "Apr", "Mai", "Jun", "Jul", "Aug", "Sep", "Okt", "Nov", "Dez"],
    },
    number: { ...number, DECIMALSEPARATOR: ",", THOUSANDSEPARATOR: "." },
  },
  Danish: {
    datetime: {
      ...datetime,
      DATEINPUTFORMATS: ["d.M.yy", "d.M.yyyy"],
      TIMEINPUTFORMATS: ["H.mm", "H.mm.ss"],
      DATEOUTPUTFORMAT: "dd.MM.yyyy",
      TIMEOUTPUTFORMAT: "HH.mm.ss",
    },
    number: { ...number, DECIMALSEPARATOR: ",", THOUSANDSEPARATOR: "." },
  },
  French: {
    datetime: {
      ...datetime,
      DATEINPUTFORMATS: ["d/M/yy", "d/M/yyyy", "d MMM yyyy"],
      TIMEINPUTFORMATS: ["H:mm", "H:mm:ss"],
      DATEOUTPUTFORMAT: "dd/MM/yyyy",
      TIMEOUTPUTFORMAT: "HH:mm:ss",
      MONTHNAME_SHORT: "janv. févr. mars avr. mai juin juil. août sept. oct. nov. déc.".split(" "),
    },
    number: { ...number, DECIMALSEPARATOR: ",", THOUSANDSEPARATOR: "\u202F" },
  },
  Japanese: {
    datetime: {
      ...datetime,
      DATEINPUTFORMATS: ["yy/M/d", "yyyy/M/d", "yyyy年M月d日"],
      TIMEINPUTFORMATS: ["H:mm", "H:mm:ss"],
      DATEOUTPUTFORMAT: "yyyy/MM/dd",
      TIMEOUTPUTFORMAT: "H:mm:ss",
    },
    number,
  },
};

/** Replaces the tables of the page. */
export const useLocale = (name: keyof typeof TABLES): void => locales.update(TABLES[name]);
