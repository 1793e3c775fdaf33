import type { AgentTool } from "./agentTypes";

const joined: AgentTool[] = [];

/** Takes in the tools of the features above this one, at the start of the app. The talk's own tools come with the talk. */
export const registerAgentTools = (tools: readonly AgentTool[]): void => void joined.push(...tools);

export const joinedAgentTools = (): readonly AgentTool[] => joined;

declare module "@/core/feature" {
  interface Feature {
    /** What the user can ask Velmo for. */
    tools?: readonly AgentTool[];
  }
}
