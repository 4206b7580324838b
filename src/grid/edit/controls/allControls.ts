/** Every control that the server may name for a column. */
import "./CheckBoxDIC";
import "./DateTimePickerDIC";
import "./ListDICs";
import "./RatingDIC";
import "./SliderDIC";
import "./StepperDIC";
import "./TextAreaDIC";
import "./TextFieldDIC";
import "./ToggleDIC";
import "./captureDICs";
