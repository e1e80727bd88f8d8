import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import type { BuiltInTool, ToolServices, ToolSituation } from './built-in-tool.js';
import { findBuiltInTool } from './built-in-tools.js';

export type LeaveOutIdleTools = (
  tools: ToolDefinition[],
  situation: ToolSituation,
) => Promise<ToolDefinition[]>;

/** Each request pays for all that it offers, and a model tries what it is offered: so only what can do something is. */
export function createIdleToolFilter(services: ToolServices): LeaveOutIdleTools {
  return async (tools, situation) => {
    const answers = new Map<BuiltInTool['hasWork'], Promise<boolean>>();
    const isOffered = await Promise.all(
      tools.map(({ name }) => {
        const hasWork = findBuiltInTool(name)?.hasWork;
        // Tools of one kind ask the same.
        const answer = answers.get(hasWork) ?? ask(hasWork, { ...services, ...situation });
        answers.set(hasWork, answer);
        return answer;
      }),
    );
    return tools.filter((_tool, index) => isOffered[index]);
  };
}

async function ask(
  hasWork: BuiltInTool['hasWork'],
  situation: ToolServices & ToolSituation,
): Promise<boolean> {
  try {
    return (await hasWork?.(situation)) ?? true;
  } catch {
    // One tool too many does less harm than one too few.
    return true;
  }
}
