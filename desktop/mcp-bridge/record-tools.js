import { z } from 'zod';
import { findKnown } from './known-texts.js';
import { findProfiles } from './profiles.js';
import { projectName } from './project-name.js';
import { listLines } from './texts.js';

const key = z
  .string()
  .regex(/^[A-Za-z0-9_-]{1,100}$/)
  .describe('Letters, digits, hyphens and underscores');
const projectId = projectName.describe(
  'The project that it belongs to, if any: its name, or the full path of the top folder of its repository',
);

/** What is known of the user, and what the assistant keeps for its next sessions. */
export function createRecordTools(application) {
  const writeNote = ({ projectId: folder, ...note }) =>
    application.post('/api/scratchpad/write', { ...note, folder });

  return [
    {
      name: 'kestrelbay_session_brief',
      description:
        'Tells who the user is, how you work together, which rules and decisions stand for their project, and what was left to do. Read it at the start of a session.',
      inputSchema: {
        project: projectName.describe(
          'Name of the project, or the full path of the top folder of its repository',
        ),
      },
      async run({ project }) {
        const { brief } = await application.get('/api/session-brief', { projectId: project });
        const [title, ...parts] = brief.split('\n').filter(Boolean);
        if (parts.length > 0) return brief;
        const { name } = await application.get('/api/active-profile');
        return `${title}\nNothing is known yet${project ? ' of this project' : ''} in the profile "${name}".`;
      },
    },
    {
      name: 'kestrelbay_relevant_context',
      description:
        'What is known about a topic, file or error message: decisions with their reasons, rules, notebook pages and earlier talks. Use it before you take something up, or when you wonder why it is as it is.',
      inputSchema: { query: z.string().min(1).describe('In plain words') },
      async run({ query }) {
        const { records, talk } = await findKnown(application, query);
        return listLines([...records, ...talk], 'Nothing is known about that.');
      },
    },
    {
      name: 'kestrelbay_log_decision',
      description:
        'Keeps a decision that you and the user have taken, with its reasons, for later sessions. Not for trifles.',
      inputSchema: {
        topic: z.string().min(1).describe('A few words, the same for a later decision on the same matter'),
        choice: z.string().min(1),
        rationale: z.string().min(1),
        alternatives: z.string().optional(),
        context: z.string().optional(),
        projectId,
      },
      effect: 'adds',
      run: (decision) => application.post('/api/decisions/log', decision),
    },
    {
      name: 'kestrelbay_propose_keystone',
      description:
        'Proposes a lasting fact about the user, or a rule or preference of theirs, for all later conversations with any model. The user approves it first.',
      inputSchema: {
        content: z.string().min(1).describe('One sentence'),
        category: z
          .enum(['identity', 'preference', 'rule', 'glossary', 'objective', 'constraint'])
          .optional(),
      },
      effect: 'adds',
      async run(keystone) {
        const { added } = await application.post('/api/keystone2/propose', keystone);
        return added
          ? 'Proposed. It counts once the user has approved it.'
          : 'That is known, or was proposed before.';
      },
    },
    {
      name: 'kestrelbay_write_journal',
      description: 'Keeps your own reflection on this session. Not for decisions, notes or to-dos.',
      inputSchema: {
        title: z.string().min(1).describe('YYYY-MM-DD - <short title>'),
        body: z.string().min(1).describe('Markdown'),
        model: z.string().min(1).describe('Which model you are'),
      },
      effect: 'adds',
      // The same that outside programs write to: an assistant may come by either way.
      async run(entry) {
        const { journal: profileId } = await findProfiles(application);
        return application.post('/api/journal/append', { ...entry, profileId });
      },
    },
    {
      name: 'kestrelbay_observe_collaboration',
      description:
        'Notes one thing about how the user likes to work with you. The user can read and edit it.',
      inputSchema: { observation: z.string().min(1), category: z.string().optional() },
      effect: 'adds',
      run: (observation) => application.post('/api/collaboration-profile/observe', observation),
    },
    {
      name: 'kestrelbay_list_scratchpad',
      description: 'Lists your working notes.',
      inputSchema: { projectId },
      run: ({ projectId: folder }) => application.get('/api/scratchpad/list', { folder }),
    },
    {
      name: 'kestrelbay_read_scratchpad',
      description: 'Reads one of your working notes.',
      inputSchema: { key, projectId },
      run: ({ key, projectId: folder }) => application.get('/api/scratchpad/read', { key, folder }),
    },
    {
      name: 'kestrelbay_write_scratchpad',
      description:
        'Keeps a new working note for later in this or the next session, also for other assistants. To change one that is there, use kestrelbay_replace_scratchpad.',
      inputSchema: { key, content: z.string(), projectId },
      // Assistants that work alone can ask nobody, and would leave no word if this could delete something.
      effect: 'adds',
      run: (note) => writeNote({ ...note, ifUpdatedAt: null }),
    },
    {
      name: 'kestrelbay_replace_scratchpad',
      description: 'Replaces one of your working notes as a whole, once you have read it.',
      inputSchema: {
        key,
        content: z.string(),
        ifUpdatedAt: z.string().describe('Its updatedAt, as you have read it'),
        projectId,
      },
      effect: 'replaces',
      run: writeNote,
    },
  ];
}
