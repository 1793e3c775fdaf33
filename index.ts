import "@/core/olderEngine";
import { registerRootComponent } from "expo";
import { App } from "@/app/App";
import { joinFeatures } from "@/app/start";

joinFeatures();
registerRootComponent(App);
