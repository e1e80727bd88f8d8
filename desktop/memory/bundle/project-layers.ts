import { estimateTokens } from '#shared/models/estimate-tokens.js';
import type { ProjectCategory } from '#shared/projects/projects.js';
import { countOf } from '#shared/texts/count-of.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { MemoryServices } from '../pipeline-context.js';
import { createPiece, type Layer } from './pieces.js';

const CONTEXT_TOKENS = 2000;
const CONTEXT_INTRO =
  "## Shared context (summaries)\n\nProject-scoped context auto-injected from this project's categories. Need full detail beyond these summaries? Call `get_project_shared_context` to retrieve original blocks.\n";
const CONTEXT_TRAILER = '\n\n(End of shared context summaries.)';
/** What is left for the summaries, at four characters a token. */
const SUMMARIES_LENGTH =
  (CONTEXT_TOKENS - estimateTokens(CONTEXT_INTRO) - estimateTokens(CONTEXT_TRAILER)) * 4;

const GRAPH_SEARCH = `Use \`search_project_graphs\` only to locate EXACT wording/strings across project graphs — it's a literal substring match, so reach for it when you know specific words to find, NOT for paraphrased recall. For \`search_project_graphs\`, start with the default scope (sibling projects in this project's categories) and only escalate to \`scope: "all"\` AFTER a default-scope call returns zero results — never as a first attempt.`;

/** What the categories of the current project share, and which other projects they hold. */
export function createProjectLayers({
  projectIndexUtils,
  getBuiltInTools,
}: Pick<MemoryServices, 'projectIndexUtils' | 'getBuiltInTools'>) {
  const categoryContext: Layer = async ({ projectId }) => {
    const { categories } = await readProject(projectId);
    const sections = categories.sort(byCreation).flatMap(writeSummary);
    if (sections.length === 0) return undefined;

    const summaries = sections.join('\n\n');
    const isCut = summaries.length > SUMMARIES_LENGTH;
    const body = isCut
      ? `${cutText(summaries, SUMMARIES_LENGTH).trimEnd()}\n\n[truncated — call \`get_project_shared_context\` for the full blocks]`
      : summaries;
    return createPiece(
      'categoryContext',
      `${countOf(sections.length, 'category', 'categories')} with summary${isCut ? ' (truncated)' : ''}`,
      `${CONTEXT_INTRO}\n${body}${CONTEXT_TRAILER}`,
    );
  };

  const crossProjectHint: Layer = async ({ projectId }) => {
    const { categories, projects } = await readProject(projectId);
    const others = projects.filter(({ id, archived }) => id !== projectId && !archived);
    const lines = categories.flatMap(({ id, name }) => {
      const siblings = others.filter((project) => project.categories?.includes(id));
      return siblings.length > 0 ? [`- "${name}" (${countOf(siblings.length, 'other project')})`] : [];
    });
    if (lines.length === 0) return undefined;
    const canSearchGraphs = getBuiltInTools?.().some(({ name }) => name === 'search_project_graphs');
    return createPiece(
      'crossProjectHint',
      `${countOf(lines.length, 'category', 'categories')} with siblings`,
      writeCrossProjectHint(lines, canSearchGraphs === true),
    );
  };

  async function readProject(projectId: string | undefined) {
    if (!projectId) return { projects: [], categories: [] };
    const { projects, categories = [] } = await projectIndexUtils.loadProjectsIndex();
    const project = projects.find(({ id }) => id === projectId);
    return {
      projects,
      /** Those of the project, in its own order. */
      categories: (project?.categories ?? []).flatMap(
        (categoryId) => categories.find(({ id }) => id === categoryId) ?? [],
      ),
    };
  }

  return { categoryContext, crossProjectHint };
}

function byCreation({ createdAt: a = '' }: ProjectCategory, { createdAt: b = '' }: ProjectCategory): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

function writeSummary({ name, contextSummary, contextSummaryStatus }: ProjectCategory): string[] {
  const summary = contextSummary?.trim();
  if (!summary) return [];
  const warning =
    contextSummaryStatus === 'failed' ? '\n[summary regeneration failed — content may be stale]' : '';
  return [`### From category "${name}"\n${summary}${warning}`];
}

function writeCrossProjectHint(lines: string[], canSearchGraphs: boolean): string {
  const hint = `## Cross-project context

This project belongs to categories that contain other related projects:
${lines.join('\n')}

To recall what was discussed, decided, or built in another project — a concept, a value-prop, "do you remember when we…" — use \`memory-search\` (semantic search across ALL your projects and all of time; omit \`projectId\` so it spans everything, not just this project).${canSearchGraphs ? ` ${GRAPH_SEARCH}` : ''}`;
  if (lines.length === 1 || !canSearchGraphs) return hint;
  return `${hint}

This project belongs to ${lines.length} categories — default \`search_project_graphs\` scope will union siblings across ALL of them. If the user's intent is clearly within one category, pass \`categoryId\` to narrow.`;
}
