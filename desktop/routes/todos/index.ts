/*
 * Serves a profile's to-dos over HTTP. Each request has its profile id turned into a root folder,
 * and the store then reads or changes the list there. A change is recorded after the store has
 * finished, so one that is refused or fails leaves no entry.
 */
import { Router } from 'express';
import type {
  TodoAnswer,
  TodoDeleted,
  TodoItem,
  TodoList,
  TodoStats,
  TodosDismissed,
} from '#shared/plans/todos.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { describeChange } from '../../utils/profile/profile-lists/item-text.js';
import {
  readFilter,
  readLimit,
  requireBody,
  requireFolder,
} from '../../utils/profile/profile-lists/list-requests.js';
import { Refusal } from '../../utils/system/http/refusal.js';

const STATUS_ROUTES = [
  { action: 'complete', status: 'done', change: 'Completed' },
  { action: 'dismiss', status: 'dismissed', change: 'Dismissed' },
  { action: 'reopen', status: 'open', change: 'Reopened' },
];

/** Every request may name a profile by its `profileId`; without one it is about the active profile. */
export function createTodoRoutes(
  context: Pick<RouteContext, 'resolvedPaths' | 'todoStore' | 'recordChange'>,
) {
  const { todoStore, resolvedPaths } = context;
  const router = Router();

  // The id comes unchecked from the request, and the result may be empty. Listing and counting
  // hand that on to the store, while the other routes refuse it.
  const findRoot = (profileId: unknown) => todoStore.getProfileRoot(profileId, resolvedPaths);
  const recordChange = (change: string, todo: TodoItem) =>
    context.recordChange('todos', describeChange(change, todo.text));

  router.get('/todos', ({ query }, res) => {
    // With no filters given, the open to-dos of all sources are listed.
    const filter = {
      status: readFilter(query.status, 'open'),
      source: readFilter(query.source, 'all'),
      limit: readLimit(query.limit),
    };
    res.json(todoStore.listTodos(findRoot(query.profileId), filter) satisfies TodoList);
  });

  // Has to stand before the route with :id, which would otherwise take 'stats' for the id of a
  // to-do.
  router.get('/todos/stats', ({ query }, res) => {
    res.json(
      todoStore.getStats(findRoot(query.profileId), readFilter(query.source, 'all')) satisfies TodoStats,
    );
  });

  router.get('/todos/:id', ({ query, params }, res) => {
    const todos = todoStore.readTodos(requireFolder(findRoot(query.profileId)));
    const todo = todos.find(({ id }) => id === params.id);
    if (!todo) throw new Refusal(404, 'To-do not found');
    res.json(todo satisfies TodoItem);
  });

  router.post('/todos', async (req, res) => {
    const body = requireBody(req);
    const profileRoot = findRoot(body.profileId);
    // Does not use requireFolder, because a profile without a folder can still be given its first
    // to-do.
    if (!profileRoot) throw new Refusal(400, 'Profile not resolved');
    // Fields are picked by name, so an id or a status sent by the client never reaches the store.
    const { text, notes, extractorMessage } = body;
    const todo = await todoStore.addTodo(profileRoot, {
      text,
      source: readFilter(body.source, 'manual'),
      conversationId: textOf(body.conversationId),
      notes,
      extractorMessage,
    });
    recordChange(`Added (${todo.source})`, todo);
    res.json({ success: true, todo } satisfies TodoAnswer);
  });

  router.post('/todos/bulk-dismiss', async (req, res) => {
    const { profileId, ids } = requireBody(req);
    const profileRoot = requireFolder(findRoot(profileId));
    if (!Array.isArray(ids) || ids.length === 0) throw new Refusal(400, 'ids array is required');
    // The store's count can be lower than the number of ids: one open, one done and one unknown id
    // give 1.
    const dismissed = await todoStore.bulkDismiss(profileRoot, ids);
    // One entry stands for the whole batch, even when the count is 0.
    context.recordChange('todos', `Bulk dismissed ${dismissed} item(s)`);
    res.json({ success: true, dismissed } satisfies TodosDismissed);
  });

  router.patch('/todos/:id', async (req, res) => {
    const { profileId, text, notes } = requireBody(req);
    const todo = await todoStore.updateTodo(requireFolder(findRoot(profileId)), req.params.id, {
      text,
      notes,
    });
    recordChange('Updated', todo);
    res.json({ success: true, todo } satisfies TodoAnswer);
  });

  for (const { action, status, change } of STATUS_ROUTES) {
    // A JSON body is required even when it names no profile, so an empty object has to be sent at
    // least.
    router.post(`/todos/:id/${action}`, async (req, res) => {
      const profileRoot = requireFolder(findRoot(requireBody(req).profileId));
      const todo = await todoStore.setTodoStatus(profileRoot, String(req.params.id), status);
      recordChange(change, todo);
      res.json({ success: true, todo } satisfies TodoAnswer);
    });
  }

  // The profile is named in the query here, not in a body as with the other changes.
  router.delete('/todos/:id', async ({ query, params }, res) => {
    const todo = await todoStore.deleteTodo(requireFolder(findRoot(query.profileId)), params.id);
    recordChange('Deleted', todo);
    res.json({ success: true, deleted: todo.id } satisfies TodoDeleted);
  });

  return router;
}
