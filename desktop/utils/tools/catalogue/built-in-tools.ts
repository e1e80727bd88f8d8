import type { BuiltInTool } from './built-in-tool.js';
import { catalogueTools } from './catalogue-tools.js';
import { documentTools } from './document-tools.js';
import { feedTools } from './feed-tools.js';
import { fileChangingTools } from './files/file-changing-tools.js';
import { fileReadingTools } from './files/file-reading-tools.js';
import { helpTools } from './help-tools.js';
import { identityTools } from './identity-tools.js';
import { imageTools } from './image-tools.js';
import { keystoneTools } from './keystone-tools.js';
import { memoryTools } from './memory/memory-tools.js';
import { notebookTools } from './notebook-tools.js';
import { profileTools } from './profile-tools.js';
import { projectTools } from './project-tools.js';
import { timelineTools } from './timeline-tools.js';
import { ideaTools, todoTools } from './todo-and-idea-tools.js';
import { webTools } from './web-tools.js';

/** Every tool of the application, in the order in which models see them. A new one goes into its family's file. */
export const BUILT_IN_TOOLS: readonly BuiltInTool[] = [
  ...memoryTools,
  ...documentTools,
  ...notebookTools,
  ...keystoneTools,
  ...identityTools,
  ...profileTools,
  ...timelineTools,
  ...todoTools,
  ...ideaTools,
  ...feedTools,
  ...projectTools,
  ...[...fileReadingTools, ...fileChangingTools].map(inProject),
  ...imageTools,
  ...webTools,
  ...helpTools,
  ...catalogueTools,
];

function inProject(tool: BuiltInTool): BuiltInTool {
  return { ...tool, hasWork: ({ currentProjectId }) => Boolean(currentProjectId) };
}

const toolsByName = new Map(
  BUILT_IN_TOOLS.flatMap((tool) => [tool.name, ...(tool.aliases ?? [])].map((name) => [name, tool])),
);

export function findBuiltInTool(name: string): BuiltInTool | undefined {
  return toolsByName.get(name);
}
