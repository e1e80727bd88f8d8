import { cutText } from '#shared/texts/cut-text.js';
import { hashText } from '#shared/texts/hash-text.js';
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
    const { deviceId } = changes.device;
    /** By the ids of what this changeset adds, those by which the list holds it. */
    const listedIds = new Map<string, string>();

    async function addItem({ id: givenId, ...item }: JsonRecord): Promise<boolean> {
      const id = requireShortId(givenId);
      if (!id) throw new RecordConflict('missing-id');
      const [text, notes] = [readText(item.text), readText(item.notes) || null];
      const arrival = { deviceId, textHash: await hashText(text) };
      const listedId = applied.findListedId(domain, id, arrival);
      listedIds.set(id, listedId);
      if (applied.hasArrived(domain, id, arrival)) return false;
      await add({ id: listedId, text, notes });
      await applied.remember([{ domain, id, ...arrival }]);
      return true;
    }

    const { count, failures } = await applyEach(changes, {
      domain,
      async apply(operation) {
        const { op, id, status } = operation;
        if (!op) return false;
        if (op === 'add') return addItem(operation);
        if (op !== 'setStatus' || !id || !status) throw new RecordConflict('malformed-op', { id: undefined });
        await setStatus(listedIds.get(readText(id)) ?? readText(id), status);
        return true;
      },
    });
    return { applied: count, failures };
  };
}
