/*
 * Renders the first six tool names on one line, for a card that is closed.
 */
import { nameTool } from '#lib/words/name-tool.js';
import type { ListedTool } from './read-tools.js';

const SHOWN = 6;

/** What a running server can do, in one line. */
export function ToolNames({ tools }: { tools: ListedTool[] }) {
  if (tools.length === 0) return null;
  // With 8 tools this is 2, shown as "2 more"; with 6 or fewer nothing is added.
  const left = tools.length - SHOWN;
  return (
    <p className="truncate text-ink-soft group-data-open:hidden">
      {tools
        .slice(0, SHOWN)
        .map(({ name }) => nameTool(name))
        .join(' · ')}
      {left > 0 && ` · ${left} more`}
    </p>
  );
}
