import { createWorkList, type WorkList } from '#lib/work/work-list.js';
import type { LeftOut } from '#shared/imports/left-out.js';
import type { JobType } from '#shared/jobs/job-names.js';
import { CHAT_EXPORTS, type ChecklistSubtask } from '../home/onboarding/chat-exports.js';
import type { ChatAnswer } from './outcome.js';

/** One request to a route of the importers: a form with files, by the names of their fields. */
export type Upload = {
  name: string;
  path: string;
  files: Record<string, File>;
  /** What was handed over with them and cannot be taken. */
  leftOut?: LeftOut;
};

export type ChatService = {
  id: string;
  name: string;
  exportHelp: ChecklistSubtask;
  /** Types of the background jobs that its imports are. */
  jobTypes: readonly JobType[];
  accept: string;
  fileHint: string;
  /** What only its exports hold: the name of a file in the archive, or of a field. */
  sign: RegExp;
  /** Throws with what the user should choose instead. */
  planUploads: (files: File[]) => Upload[];
  /** How an export is read that was unpacked already. */
  folder: {
    path: string;
    /** Tells what the folder holds, and takes nothing. */
    analysisPath?: string;
    hint: string;
  } | null;
  imports: WorkList<ChatAnswer>;
};

const findExportHelp = (id: string) => CHAT_EXPORTS.find((entry) => entry.id === id)!;

export const CHAT_SERVICES: readonly ChatService[] = [
  {
    id: 'chatgpt',
    name: 'ChatGPT',
    exportHelp: findExportHelp('chatgpt-export'),
    jobTypes: ['import-chatgpt', 'import-openai'],
    accept: '.zip,.json',
    fileHint: 'The ZIP as it is, with its pictures. No need to unpack it',
    sign: /\bchat\.html|\bmessage_feedback\.json|"mapping":/,
    planUploads: eachAs('/api/import-chatgpt-file', 'chatgptFile'),
    folder: {
      path: '/api/import-openai-export',
      analysisPath: '/api/analyze-openai-export',
      hint: 'The folder that holds conversations-000.json or conversations.json',
    },
    imports: createWorkList(),
  },
  {
    id: 'claude',
    name: 'Claude',
    exportHelp: findExportHelp('claude-export'),
    jobTypes: ['import-claude'],
    accept: '.zip,.json',
    fileHint: 'All ZIPs together, as they are. An older export is a single one',
    sign: /\busers\.json|\blogin_history\.json|\b(?:memories|projects)\/[\da-f-]+\.json|"chat_messages":/,
    planUploads: planClaudeUploads,
    folder: null,
    imports: createWorkList(),
  },
  {
    id: 'gemini',
    name: 'Gemini',
    exportHelp: findExportHelp('gemini-export'),
    jobTypes: ['import-gemini'],
    accept: '.zip,.html,.htm,.json',
    fileHint: 'The ZIP as it is, with its pictures. No need to unpack it',
    sign: /\bGemini[- ]Apps\//,
    planUploads: eachAs('/api/import-gemini-files', 'activityFile'),
    folder: { path: '/api/import-gemini-directory', hint: 'The folder Takeout, or Gemini Apps in it' },
    imports: createWorkList(),
  },
  {
    id: 'grok',
    name: 'Grok',
    exportHelp: {
      id: 'grok-export',
      title: 'xAI Grok export',
      description:
        'In Grok: Settings → Data Controls → Download account data. Chats held on X are in the archive of your X account instead: Settings → Your account → Download an archive of your data.',
      externalLink: 'https://grok.com/',
      fileHint: 'The ZIP as downloaded',
      pathHint: 'prod-grok-backend.json, or data/grok-chat-item.js from X',
    },
    jobTypes: ['import-grok'],
    accept: '.zip,.json,.js',
    fileHint: 'The ZIP from Grok or from X, as it is',
    sign: /\bprod-grok-backend\.json/,
    planUploads: eachAs('/api/import-grok-file', 'grokFile'),
    folder: null,
    imports: createWorkList(),
  },
];

function eachAs(path: string, field: string) {
  return (files: File[]): Upload[] =>
    files.map((file) => ({ name: file.name, path, files: { [field]: file } }));
}

/** Their download has a ZIP for each kind of data, of which two are wanted. */
function planClaudeUploads(files: File[]): Upload[] {
  const wanted = files.filter(({ name }) => !/^(manifest|memories|light_metadata|users|login)/i.test(name));
  const remembered = files.filter(({ name }) => /^memories/i.test(name));
  const projectsFile = wanted.find(({ name }) => /^projects/i.test(name));
  const conversations = wanted.filter((file) => file !== projectsFile);
  const [memories] = remembered;
  if (conversations.length === 0) {
    throw new Error(
      memories
        ? `What Claude remembered of you, in “${memories.name}”, cannot be taken. Your chats are in conversations-000.zip.`
        : 'Choose conversations-000.zip as well: your chats are in it.',
    );
  }
  const leftOut = memories && { remembered: { count: remembered.length, example: memories.name } };
  return conversations.map((conversationsFile, index) => ({
    name: conversationsFile.name,
    path: '/api/import-claude-files',
    files: { conversationsFile, ...(index === 0 && projectsFile && { projectsFile }) },
    ...(index === 0 && { leftOut }),
  }));
}
