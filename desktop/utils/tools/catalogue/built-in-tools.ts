import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { describeAnswer, findSourcesIn } from '../consent/outside-texts.js';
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
  ...memoryTools.map(ofRecords),
  ...documentTools.map(from('your documents')),
  // The user also pastes and imports pages, and other programs write some.
  ...notebookTools.map(from('the notebook')),
  ...keystoneTools.map(ofRecords),
  ...[...identityTools, ...profileTools].map(ofOwnTexts),
  ...[...timelineTools, ...todoTools, ...ideaTools].map(ofRecords),
  ...feedTools.map(from('a digest of news')),
  ...projectTools.map(ofRecords),
  ...fileReadingTools.map(inProject).map(from('the files of a project')),
  ...fileChangingTools.map(inProject).map(ofOwnTexts),
  ...imageTools.map(ofOwnTexts),
  ...webTools.map(from('a search of the web')),
  ...helpTools.map(ofOwnTexts),
  ...catalogueTools.map(ofOwnTexts),
];

function ofRecords(tool: BuiltInTool): BuiltInTool {
  return { ...tool, findSources: findSourcesIn };
}

function from(source: string) {
  return (tool: BuiltInTool): BuiltInTool => ({ ...tool, source });
}

function ofOwnTexts(tool: BuiltInTool): BuiltInTool {
  return tool.source ? tool : { ...tool, findSources: () => [] };
}

function inProject(tool: BuiltInTool): BuiltInTool {
  return { ...tool, hasWork: ({ currentProjectId }) => Boolean(currentProjectId) };
}

const toolsByName = new Map(
  BUILT_IN_TOOLS.flatMap((tool) => [tool.name, ...(tool.aliases ?? [])].map((name) => [name, tool])),
);

/**
 * Where what a tool answers comes from, in words for the user, if each of its answers may hold what others have written.
 * Those of the user's MCP servers always do.
 */
export function listSources(name: string, args: JsonRecord = {}): string[] {
  const tool = findBuiltInTool(name);
  if (!tool) return [describeAnswer(name)];
  if (tool.findSources) return [];
  const { url, sourceName, filePath, path } = args;
  return [[url, sourceName, filePath, path, tool.source].map(textOf).find(Boolean) ?? describeAnswer(name)];
}

export function findBuiltInTool(name: string): BuiltInTool | undefined {
  return toolsByName.get(name);
}
