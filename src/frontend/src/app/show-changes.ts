import { ownValue } from '../../../shared/unknown-values.js';
import { reloadAnswers } from '../lib/use-answer.js';

const TODOS = '/api/todos';
const IDEAS = '/api/ideas';
const KEYSTONES = '/api/keystone2/';
const TIMELINE = ['/api/timeline/events', '/api/timeline/proposals'];

/** Where screens read what is noted as changed under these names. The notebook's editor follows its pages by itself. */
const CHANGED_ANSWERS: Record<string, readonly string[]> = {
  projects: ['/api/projects/list'],
  todos: [TODOS],
  ideas: [IDEAS],
  keystones: [KEYSTONES],
  keystone: [KEYSTONES],
  timeline: TIMELINE,
  decisions: ['/api/decisions/'],
  scratchpad: ['/api/scratchpad/'],
  // What a phone has brought may belong to any of these.
  sync: [TODOS, IDEAS, KEYSTONES, '/api/notebook/tree', '/api/bookclub/', '/api/media/', '/api/sync/'],
};

/** The open screen shows what a phone, an agent or another window has changed. */
export function showChanges(category: string): void {
  const paths = ownValue(CHANGED_ANSWERS, category);
  if (paths) void reloadAnswers(...paths);
}
