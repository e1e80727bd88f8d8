/*
 * Turns the add and setStatus operations a phone sends for to-dos and ideas into calls on the two
 * stores. One factory serves both lists, which differ in length limit, text field and status
 * words. Where an id already stands for something else, an add stores its item under a second id
 * and remembers the pair. A later status change translates the phone's id through this changeset's
 * adds first, then through the remembered records. Operations run one at a time, so an add is
 * settled before the status change behind it.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { hashText } from '#shared/texts/hash-text.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { IdeaStore } from '../../../profile/ideas/idea-store.js';
import type { TodoStore } from '../../../profile/todos/todo-store.js';
import { idOnDesktop } from '../applied-records.js';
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
  /** The text of an item that is here. */
  findText: (id: string) => string | undefined;
  maxLength: number;
  add: (item: { id: string; text: string; notes: string | null }) => Promise<unknown>;
  setStatus: (id: string, status: unknown) => Promise<unknown>;
};

/** To-dos and ideas are added and closed on the phone in the same way. */
export function createListAppliers({ profileRoot, todoStore, ideaStore }: Options) {
  const applyTodoOps = createApplier({
    domain: 'todos',
    maxLength: MAX_TODO_LENGTH,
    findText: (id) => todoStore.readTodos(profileRoot).find((todo) => todo.id === id)?.text,
    add: (todo) => todoStore.addTodo(profileRoot, { ...todo, source: 'mobile' }),
    setStatus: (id, status) => todoStore.setTodoStatus(profileRoot, id, readText(status)),
  });
  const applyIdeaOps = createApplier({
    domain: 'ideas',
    maxLength: MAX_IDEA_LENGTH,
    findText: (id) => ideaStore.readIdeas(profileRoot).find((idea) => idea.id === id)?.summary,
    add: ({ text, ...idea }) => ideaStore.addIdea(profileRoot, { ...idea, summary: text, source: 'manual' }),
    // A status outside the map reopens the idea: 'done' becomes 'built', but 'later' becomes
    // 'open'.
    setStatus: (id, status) => ideaStore.setIdeaStatus(profileRoot, id, IDEA_STATUSES.get(status) ?? 'open'),
  });
  return { applyTodoOps, applyIdeaOps };
}

function createApplier({ domain, maxLength, findText, add, setStatus }: List): Applier {
  return async (changes) => {
    const { applied, sender } = changes;
    const { deviceId, epoch, ackedSeq, nextSnapshot } = sender;
    /** By the ids of what this changeset adds, those by which the list holds it. */
    const listedIds = new Map<string, string>();

    async function addItem({ id: givenId, ...item }: JsonRecord): Promise<boolean> {
      const id = requireShortId(givenId);
      if (!id) throw new RecordConflict('missing-id');
      const [text, notes] = [cutText(readText(item.text), maxLength), readText(item.notes) || null];
      // The hash covers the whole text, before the cut, so two to-dos that differ only after 2000
      // characters still count as different.
      const arrival = { deviceId, textHash: await hashText(readText(item.text)) };
      // Holds when the list has nothing under this id or exactly this text; an item with another
      // text does not match.
      const isStored = () => [undefined, text.trim()].includes(findText(id));
      const arrived = await applied.findArrived(domain, id, arrival, isStored);
      // Two phones may give the same id to different things.
      const isTaken = !arrived && applied.has(domain, id);
      const listedId = isTaken ? idOnDesktop(id, deviceId) : (arrived?.listedId ?? id);
      listedIds.set(id, listedId);
      if (!arrived) await add({ id: listedId, text, notes });
      // Under its own id a repeated add leaves nothing to update. Under a second id it is
      // remembered again with the current epoch and next snapshot, since findListedId compares
      // both.
      if (arrived && listedId === id) return false;
      const place = listedId === id ? {} : { listedId, epoch, snapshot: nextSnapshot };
      await applied.remember([{ domain, id, ...arrival, ...place }]);
      return !arrived;
    }

    /** Once the phone has a snapshot with both items, it calls them as the list does. */
    function findListedId(id: string): string {
      const own = applied.findOwn(domain, id, deviceId);
      // With snapshot 5, the second id is used while ackedSeq is 4; from 5 on, or in another
      // epoch, the id is taken as it stands.
      if (!own?.listedId || own.epoch !== epoch || own.snapshot! <= ackedSeq) return id;
      return own.listedId;
    }

    const { count, failures } = await applyEach(changes, {
      domain,
      async apply(operation) {
        const { op, status } = operation;
        const id = readText(operation.id);
        if (!op) return false;
        if (op === 'add') return addItem(operation);
        // The details are spread last into the conflict, so this undefined replaces the id read
        // from the record.
        if (op !== 'setStatus' || !id || !status) throw new RecordConflict('malformed-op', { id: undefined });
        await setStatus(listedIds.get(id) ?? findListedId(id), status);
        return true;
      },
    });
    return { applied: count, failures };
  };
}
