/** What every bundle carries: each module of the framework, most of which are reached by name only. */
import "./core/Obj";
import "./core/publisher";
import "./core/registry";
import "./host/AndroidApp";
import "./host/widgetLoader";
