import { weighDanger } from "./danger";
import { weighRequests } from "./requests";

/**
 * Learns from labelled sentences which pieces of text speak for danger, and which for a request, and writes the tables
 * that the ears in `talk/safety/learnt` and `talk/agent/requests/learnt` read: `tsx scripts/weigh`.
 */
weighDanger();
weighRequests();
