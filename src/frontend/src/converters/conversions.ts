import type { ConversionResult, ConvertedFile } from '../../../shared/converter.js';
import { invalidateGraphCache } from '../canvas/graph/graph-cache.js';
import { sendJson } from '../lib/api.js';
import { useNavigation } from '../lib/navigation.js';
import { showToast } from '../lib/toast.js';
import { reloadAnswers } from '../lib/use-answer.js';
import { attempt } from '../lib/use-attempts.js';
import { raise } from '../lib/window-events.js';
import { createWorkList } from '../lib/work-list.js';
import { loadProjects } from '../projects/project-list.js';

export const SOURCES_PATH = '/api/converter/sources';

export const conversions = createWorkList<ConversionResult>('conversions');

/** Makes a project of each conversation, and opens it when it is only one. */
export async function convertConversations(
  source: string,
  files: { filename: string; title: string }[],
): Promise<void> {
  const work = await conversions.start(
    files.map(({ filename, title }) => ({ name: title, run: () => convert(source, filename) })),
  );
  if (!work) {
    showToast('Other conversations are still being converted.');
    return;
  }
  await Promise.all([reloadAnswers(SOURCES_PATH), loadProjects().catch(() => [])]);
  const { results, failures } = work;
  const [first] = results;
  // Who has gone on to another screen is at something else.
  if (files.length === 1 && first && useNavigation.getState().currentView === 'converters') {
    openConverted(first);
    conversions.forget();
  } else if (first) {
    showToast(results.length === 1 ? '1 project made' : `${results.length} projects made`, 4000, 'success');
  } else if (failures[0]) {
    showToast(`The conversation could not be converted: ${failures[0].reason}`, 5000, 'error');
  }
}

function openConverted({ projectId, graphId }: Pick<ConversionResult, 'projectId' | 'graphId'>): void {
  raise('kestrelbay:open-project-graph', { projectId, graphId });
}

/** Opens the project that was made of a conversation earlier. */
export async function openProjectOf(source: string, filename: string): Promise<void> {
  await attempt('The project could not be opened', async () => {
    const projects = await loadProjects();
    const project = projects.findLast((entry) => entry.source === source && entry.originalFile === filename);
    if (project)
      raise('kestrelbay:open-project-graph', { projectId: project.id, graphId: project.primaryGraphId });
    else showToast('Its project is archived. You find it under Projects.', 5000);
  });
}

async function convert(source: string, filename: string): Promise<ConversionResult> {
  const result = await sendJson<ConversionResult>('POST', '/api/convert-file', {
    source,
    subfolder: 'imported',
    filename,
  } satisfies ConvertedFile);
  // The canvas may still hold a graph that had the same name.
  invalidateGraphCache(result.graphId);
  return result;
}
