import { cutText } from '#shared/texts/cut-text.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { IdeaStore } from '../../../profile/ideas/idea-store.js';
import type { TodoStore } from '../../../profile/todos/todo-store.js';
import { type Applier, applyEach, RecordConflict, readText, requireShortId } from './apply-each.js';

const MAX_TODO_LENGTH = 2000;
const MAX_IDEA_LENGTH = 500;

/** The phone knows fewer and other words than the list of ideas. */
const IDEA_STATUSES = new Map<unknown, string>([
  ['done', 'built'],
  ['built', 'built'],
  ['dismissed', 'dismissed'],
  ['shelved', 'shelved'],
]);

type Options = { profileRoot: string; todoStore: TodoStore; ideaStore: IdeaStore };

type List = {
  domain: 'todos' | 'ideas';
  add: (item: { id: string; text: string; notes: string | null }) => Promise<unknown>;
  setStatus: (id: string, status: unknown) => Promise<unknown>;
};

/** To-dos and ideas are added and closed on the phone in the same way. */
export function createListAppliers({ profileRoot, todoStore, ideaStore }: Options) {
  const applyTodoOps = createApplier({
    domain: 'todos',
    add: ({ id, text, notes }) =>
      todoStore.addTodo(profileRoot, { id, text: cutText(text, MAX_TODO_LENGTH), notes, source: 'mobile' }),
    setStatus: (id, status) => todoStore.setTodoStatus(profileRoot, id, readText(status)),
  });
  const applyIdeaOps = createApplier({
    domain: 'ideas',
    add({ id, text, notes }) {
      const summary = cutText(text, MAX_IDEA_LENGTH);
      return ideaStore.addIdea(profileRoot, { id, summary, notes, source: 'manual' });
    },
    setStatus: (id, status) => ideaStore.setIdeaStatus(profileRoot, id, IDEA_STATUSES.get(status) ?? 'open'),
  });
  return { applyTodoOps, applyIdeaOps };
}

function createApplier({ domain, add, setStatus }: List): Applier {
  return async (changes) => {
    const { applied } = changes;

    async function addItem({ id: givenId, text, notes }: JsonRecord): Promise<boolean> {
      const id = requireShortId(givenId);
      if (!id) throw new RecordConflict('missing-id');
      if (applied.has(domain, id)) return false;
      await add({ id, text: readText(text), notes: readText(notes) || null });
      await applied.remember([{ domain, id }]);
      return true;
    }

    const { count, failures } = await applyEach(changes, {
      domain,
      async apply(operation) {
        const { op, id, status } = operation;
        if (!op) return false;
        if (op === 'add') return addItem(operation);
        if (op !== 'setStatus' || !id || !status) throw new RecordConflict('malformed-op', { id: undefined });
        await setStatus(readText(id), status);
        return true;
      },
    });
    return { applied: count, failures };
  };
}
