/** What people choose numbers and dates with. */
import { plainSize, type Section, zorvquib } from "./section";

const provider = (item: object, more?: object) => new zorvquib.NumStepperContentProvider({ item, ...more });
/**
 * The values are texts that count from 1, while indices count from 0: Wed has the value "3" and
 * the index 2. The slider box below gives 3 with the text "Wed", and the slider with one item
 * selects 2 for the same day.
 */
const names = ["Mon", "Tue", "Wed", "Thu", "Fri"].map((n, v) => ({ n, v: `${v + 1}` }));
/**
 * Calls `provider` for each stepper, so each has its own number and stepping one leaves the others
 * alone.
 */
const stepper = (more?: object) => ({
  scriptClass: "zorvquib.ui.MobileStepper",
  title: "Quantity",
  provider: provider({ min: 0, max: 20, value: 12 }),
  ...more,
});
/**
 * Members of `more` win even when they are undefined: the upright slider drops the width of 180
 * that way and sets a height instead.
 */
const slider = (more?: object) => ({
  scriptClass: "zorvquib.Slider",
  items: names,
  isHoriz: true,
  width: plainSize(180),
  ...more,
});
/**
 * Dates are written month first, so this is the 7th of March, which lies within the limits of 4
 * and 20 March in a sample below. `more` may also replace the class, as the calendar for a finger
 * does.
 */
const calendar = (more?: object) => ({ scriptClass: "zorvquib.Calendar", value: "3/7/2026", ...more });

/**
 * A box with the same day as the calendars; samples add a time, an impossible date or the disabled
 * state.
 */
const dateBox = (more?: object) => ({ scriptClass: "zorvquib.DateTextBox", value: "3/7/2026", ...more });
/**
 * Takes the date and time as separate numbers, not as text. The hour runs through the whole day:
 * 21 and 5 are the 9:05 PM that other samples write out.
 */
const picker = (more?: object) => ({
  scriptClass: "zorvquib.ui.MobileDateTimePicker",
  value: { date: { year: 2026, month: 3, day: 7 }, time: { hour: 21, min: 5 } },
  ...more,
});

export const pickers: Section[] = [
  {
    title: "Steppers",
    width: 150,
    samples: {
      "One above the other": stepper(),
      "Buttons beside it": stepper({ orientation: "horizontal" }),
      Disabled: stepper({ orientation: "horizontal", enabled: false }),
    },
  },
  {
    title: "Sliders",
    width: 200,
    samples: {
      "For a finger": { scriptClass: "zorvquib.ui.MobileSlider", value: 4, cssText: "width:11.25rem" },
      "One item": slider({ selectedIndex: 2 }),
      "Several items": slider({ multiSelect: true, selectedIndices: { 1: true, 2: true, 3: true } }),
      Upright: slider({
        isHoriz: false,
        width: undefined,
        height: plainSize(120),
        multiSelect: true,
        selectedIndices: { 0: true },
      }),
      "With its value": {
        scriptClass: "zorvquib.SliderBox",
        items: names,
        value: 3,
        min: "Mon",
        max: "Fri",
        valueText: "Wed",
        // The bar is a widget inside the box, reached through the box once that is rendered; the
        // box's own configuration here has no width for it.
        onRender(this: any) {
          this.sliderBar.set("width", plainSize(140));
        },
      },
    },
  },
  {
    title: "Date boxes",
    width: 260,
    samples: {
      "A date": dateBox(),
      "A date and its time": dateBox({ dtp: 16, value: "3/7/2026 9:05:00 PM", calendarToBody: true }),
      "No date": dateBox({
        value: "3/45/2026",
        // March has no 45th day. Checking right after rendering shows how the box treats such a
        // value without anybody typing.
        onRender(this: any) {
          this.validate();
        },
      }),
      Disabled: dateBox({ enabled: false }),
      "A number of editors": {
        scriptClass: "zorvquib.ui.editors.controls.Stepper",
        orientation: "horizontal",
        provider: provider({ min: 0, max: 20, value: 12 }),
      },
    },
  },
  {
    title: "Dates and times in steps",
    width: 320,
    samples: {
      "Date and time": picker(),
      "Time in view": picker({
        // The picker is switched to its time as soon as it is rendered; the sample before it shows
        // the view it starts with.
        onRender(this: any) {
          this.toTimeView();
        },
      }),
      "A date alone": picker({ dtp: 14, hideSwitchers: true }),
    },
  },
  {
    title: "Calendars",
    width: 290,
    samples: {
      Today: calendar({ hilightToday: true, value: "" }),
      "A day and its time": calendar({ dtp: 16, value: "3/7/2026 9:05:00 PM", changeValueOnOK: true }),
      "Within limits": calendar({ min: "3/4/2026", max: "3/20/2026" }),
      "Follows the day": calendar({ showAdvanced: true, dynDateValue: "isDyn::3::-7" }),
      "For a finger": calendar({ scriptClass: "zorvquib.MobileCalendar" }),
      Months: calendar({
        // Changes the view after rendering, so the months are seen without a tap on the calendar's
        // header.
        onRender(this: any) {
          this.switchViewTo("month");
        },
      }),
      Years: calendar({
        // Reaches the years by handing the label of the year to the calendar's event handling,
        // where the samples for months, hours and minutes name their view in `switchViewTo`.
        onRender(this: any) {
          this.processEvent(this.yearLabel);
        },
      }),
      Hours: calendar({
        dtp: 15,
        // The same switch as for the months, in a calendar whose `dtp` is 15 as in the sample for
        // minutes.
        onRender(this: any) {
          this.switchViewTo("hour");
        },
      }),
      Minutes: calendar({
        dtp: 15,
        onRender(this: any) {
          this.switchViewTo("minute");
        },
      }),
    },
  },
];
