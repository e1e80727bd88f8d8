/*
 * Gives a model two matching sets of tools, for the user's to-dos and for their ideas: list, add,
 * change and close. Each call finds the root of the profile and hands it to the store along with
 * the arguments. Changes end in reportTodo or reportIdea, which record them and shape the answer.
 * Only the two update tools may ask for a yes, because they can replace words; closing an item
 * changes nothing but its status.
 */
import type { IdeaItem } from '#shared/plans/ideas.js';
import type { TodoItem } from '#shared/plans/todos.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { VALID_STATUSES as IDEA_STATUSES } from '../../profile/ideas/idea-store.js';
import { describeChange } from '../../profile/profile-lists/item-text.js';
import { VALID_STATUSES as TODO_STATUSES } from '../../profile/todos/todo-store.js';
import { askToRewrite } from '../consent/ask-to-rewrite.js';
import { askToTellOthers, joinQuestions } from '../consent/ask-to-tell-others.js';
import { readCount, readText, requireText } from './arguments.js';
import type { BuiltInTool, ToolCall, ToolServices } from './built-in-tool.js';
import { choice, describeParameters, integer, text } from './parameters.js';

/**
 * Offered beside the real statuses. readFilter passes it on like any other, so it is up to the
 * stores to understand it.
 */
const EVERYTHING = 'all';
/**
 * These parameter descriptions are shared by the tools below, so a change to one shows in each
 * tool that uses it.
 */
const limit = integer();
const notes = text();
const theme = choice(['project', 'feature', 'app', 'tool', 'exploration']);
const todoId = text('From list_todos');
const ideaId = text('From list_ideas');

/** What the user is doing now. */
export const todoTools: BuiltInTool[] = [
  {
    name: 'list_todos',
    description: "Lists the user's to-dos, newest first.",
    parameters: describeParameters({
      status: choice([...TODO_STATUSES, EVERYTHING], 'open when left out'),
      limit,
    }),
    needsYes: false,
    run: (args, call) => call.todoStore.listTodos(findTodoRoot(call), readFilter(args)),
  },
  {
    name: 'add_todo',
    description: 'Notes something that the user wants to do now. What they only imagine is an idea.',
    parameters: describeParameters({ text: text('A few words'), notes }, ['text']),
    needsYes: false,
    async run(args, call) {
      // The message goes to the store as it came. The source 'extracted' matters later: askToTell
      // has questions only about items marked 'manual'.
      const { conversationId, userMessage } = call;
      const todo = await call.todoStore.addTodo(findTodoRoot(call), {
        ...{ text: args.text, notes: args.notes, source: 'extracted' },
        ...{ conversationId, extractorMessage: userMessage },
      });
      return reportTodo(call, 'Added (extracted)', todo);
    },
  },
  {
    name: 'update_todo',
    description: 'Changes the words or the notes of a to-do.',
    parameters: describeParameters({ id: todoId, text: text(), notes }, ['id']),
    hasWork: hasTodos,
    async needsYes(args, call) {
      const todo = call.todoStore.readTodos(findTodoRoot(call)).find(({ id }) => id === args.id);
      const rewrite = askToRewrite('your to-do', [
        { before: todo?.text, after: args.text },
        { before: todo?.notes, after: args.notes },
      ]);
      // The old words count as known, so keeping them in the new version tells nobody anything
      // new.
      const known = [todo?.text, todo?.notes];
      return joinQuestions(await askToTell(call, todo, known, [args.text, args.notes]), rewrite);
    },
    async run(args, call) {
      // Models send null for what they leave out, so null becomes undefined and the field stays.
      // An empty text is not null and goes through as a change, which empties the field.
      const changes = {
        text: args.text ?? undefined,
        notes: args.notes ?? undefined,
      };
      const todo = await call.todoStore.updateTodo(findTodoRoot(call), requireText(args, 'id'), changes);
      return reportTodo(call, 'Updated', todo);
    },
  },
  closeTodo('complete_todo', 'done', 'Completed', 'Marks a to-do as done.'),
  closeTodo('dismiss_todo', 'dismissed', 'Dismissed', 'Takes a to-do off the list that will not be done.'),
];

/** What they have imagined, and may take up one day. */
export const ideaTools: BuiltInTool[] = [
  {
    name: 'list_ideas',
    description: "Lists the user's ideas, newest first.",
    parameters: describeParameters({
      status: choice([...IDEA_STATUSES, EVERYTHING], 'open when left out'),
      theme,
      limit,
    }),
    needsYes: false,
    run(args, call) {
      // The themes are lower case, so "Project" is made to match "project". Without a theme this
      // stays undefined.
      const wantedTheme = readText(args, 'theme')?.toLowerCase();
      return call.ideaStore.listIdeas(findIdeaRoot(call), { ...readFilter(args), theme: wantedTheme });
    },
  },
  {
    name: 'add_idea',
    description: 'Keeps an idea of the user that they may take up one day.',
    parameters: describeParameters({ summary: text('As the user would put it'), theme, notes }, ['summary']),
    needsYes: false,
    async run(args, call) {
      // The ideas keep the same two facts as the to-dos under other names: sourceConversationId
      // and originalContext.
      const { conversationId, userMessage } = call;
      const idea = await call.ideaStore.addIdea(findIdeaRoot(call), {
        ...{ summary: args.summary, theme: args.theme, notes: args.notes, source: 'extracted' },
        ...{ sourceConversationId: conversationId, originalContext: userMessage },
      });
      return reportIdea(call, 'Added (extracted)', idea);
    },
  },
  {
    name: 'update_idea',
    description: 'Changes the words, the theme or the notes of an idea.',
    parameters: describeParameters({ id: ideaId, summary: text(), theme, notes }, ['id']),
    hasWork: hasIdeas,
    // Works as in update_todo. The theme is neither compared nor shown, since changing it loses
    // none of the user's words.
    async needsYes(args, call) {
      const idea = call.ideaStore.readIdeas(findIdeaRoot(call)).find(({ id }) => id === args.id);
      const rewrite = askToRewrite('your idea', [
        { before: idea?.summary, after: args.summary },
        { before: idea?.notes, after: args.notes },
      ]);
      const known = [idea?.summary, idea?.notes];
      return joinQuestions(await askToTell(call, idea, known, [args.summary, args.notes]), rewrite);
    },
    async run(args, call) {
      // As with to-dos, null leaves a field as it is and an empty text is a change.
      const changes = {
        summary: args.summary ?? undefined,
        theme: args.theme ?? undefined,
        notes: args.notes ?? undefined,
      };
      const idea = await call.ideaStore.updateIdea(findIdeaRoot(call), requireText(args, 'id'), changes);
      return reportIdea(call, 'Updated', idea);
    },
  },
  closeIdea('mark_idea_built', 'built', 'Built', 'Notes that the user has made an idea real.'),
  closeIdea('shelve_idea', 'shelved', 'Shelved', 'Puts an idea aside for later.'),
  closeIdea(
    'dismiss_idea',
    'dismissed',
    'Dismissed',
    'Takes an idea off the list that the user has given up.',
  ),
];

/** Programs outside read what the user has written down, and go on doing so when a model has changed it. */
async function askToTell(
  { memoryManager, userMessage }: ToolCall,
  item: TodoItem | IdeaItem | undefined,
  known: unknown[],
  texts: unknown[],
) {
  // Also ends here when no item was found, since undefined is not 'manual'.
  if (item?.source !== 'manual') return null;
  // text is what the model wants to write; known is what the user has just said plus what the item
  // says already. Both are joined by lines into one text each.
  return askToTellOthers(memoryManager, {
    place: 'what you have noted yourself',
    text: texts.map(textOf).join('\n'),
    known: [userMessage, ...known].map(textOf).join('\n'),
  });
}

/**
 * status is what gets stored, change the word for the recorded change: complete_todo stores 'done'
 * and reports 'Completed'. No yes is needed, as the words of the to-do stay.
 */
function closeTodo(name: string, status: string, change: string, description: string): BuiltInTool {
  return {
    name,
    description,
    parameters: describeParameters({ id: todoId }, ['id']),
    hasWork: hasTodos,
    needsYes: false,
    async run(args, call) {
      const id = requireText(args, 'id');
      // The store is awaited before reportTodo runs, so an id that it turns down records no
      // change.
      return reportTodo(call, change, await call.todoStore.setTodoStatus(findTodoRoot(call), id, status));
    },
  };
}

/**
 * The counterpart for ideas. Nothing here looks at the present status, so a shelved idea can go on
 * to be built.
 */
function closeIdea(name: string, status: string, change: string, description: string): BuiltInTool {
  return {
    name,
    description,
    parameters: describeParameters({ id: ideaId }, ['id']),
    hasWork: hasIdeas,
    needsYes: false,
    async run(args, call) {
      const id = requireText(args, 'id');
      return reportIdea(call, change, await call.ideaStore.setIdeaStatus(findIdeaRoot(call), id, status));
    },
  };
}

/**
 * Reads the total and not the length of the list, which a limit could shorten.
 */
function hasTodos(services: ToolServices): boolean {
  return services.todoStore.listTodos(findTodoRoot(services)).total > 0;
}

function hasIdeas(services: ToolServices): boolean {
  return services.ideaStore.listIdeas(findIdeaRoot(services)).total > 0;
}

/**
 * Tools and hasTodos must all take the root from here, or they would look at different lists. A
 * null is passed on to the store as it is.
 */
function findTodoRoot({ todoStore, resolvedPaths }: ToolServices): string | null {
  return todoStore.getProfileRoot(undefined, resolvedPaths);
}

function findIdeaRoot({ ideaStore, resolvedPaths }: ToolServices): string | null {
  return ideaStore.getProfileRoot(undefined, resolvedPaths);
}

/**
 * Shared by both lists. "Open" becomes "open", and a status left out means open, so closed items
 * appear only on request. Without a usable limit 50 applies, and 200 is the most.
 */
function readFilter(args: JsonRecord) {
  return {
    status: readText(args, 'status')?.toLowerCase() ?? 'open',
    limit: readCount(args, 'limit', { fallback: 50, max: 200 }),
  };
}

/**
 * recordChange is taken out of the call and used without it, so it must not depend on this. The
 * answer leaves out the notes.
 */
function reportTodo({ recordChange }: ToolCall, change: string, { id, text, status }: TodoItem) {
  recordChange('todos', describeChange(change, text));
  return { success: true, id, text, status };
}

/**
 * Same order as for to-dos: it gets an idea the store has already saved, records the change, then
 * answers with the new state.
 */
function reportIdea({ recordChange }: ToolCall, change: string, { id, summary, status }: IdeaItem) {
  recordChange('ideas', describeChange(change, summary));
  return { success: true, id, summary, status };
}
