import { z } from 'zod';
import { findProfiles } from './profiles.js';

const key = z
  .string()
  .regex(/^[A-Za-z0-9_-]{1,100}$/)
  .describe('Letters, digits, hyphens and underscores');
const projectId = z.string().optional().describe('Name or id of the project that it belongs to, if any');

/** What is known of the user, and what the assistant keeps for its next sessions. */
export function createRecordTools(application) {
  return [
    {
      name: 'kestrelbay_session_brief',
      description:
        'Tells who the user is, how you work together, and which rules stand for their project. Read it at the start of a session.',
      inputSchema: {
        project: z.string().optional().describe('Name of the project, or the folder that you work in'),
      },
      run: async ({ project }) => (await application.get('/api/session-brief', { projectId: project })).brief,
    },
    {
      name: 'kestrelbay_relevant_context',
      description:
        'What is known about a topic, file or error message: decisions with their reasons, rules, notebook pages and earlier talks. Use it before you take something up, or when you wonder why it is as it is.',
      inputSchema: { query: z.string().min(1).describe('In plain words') },
      run: ({ query }) => application.get('/api/context-relevant', { query }),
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
      run: (keystone) => application.post('/api/keystone2/propose', keystone),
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
      run: (place) => application.get('/api/scratchpad/list', place),
    },
    {
      name: 'kestrelbay_read_scratchpad',
      description: 'Reads one of your working notes.',
      inputSchema: { key, projectId },
      run: (note) => application.get('/api/scratchpad/read', note),
    },
    {
      name: 'kestrelbay_write_scratchpad',
      description:
        'Keeps a working note for later in this or the next session. It replaces the note of that key as a whole.',
      inputSchema: {
        key,
        content: z.string(),
        ifUpdatedAt: z
          .string()
          .nullable()
          .optional()
          .describe(
            'The updatedAt of the note that you have read, or null if there was none: fails if others wrote meanwhile',
          ),
        projectId,
      },
      effect: 'replaces',
      run: (note) => application.post('/api/scratchpad/write', note),
    },
  ];
}
