import { JOB_NAMES } from '#shared/jobs/job-names.js';

const BACKGROUND_WORK = [
  JOB_NAMES['consolidation-write'],
  JOB_NAMES['embed-index'],
  JOB_NAMES['dream-cycle'],
  JOB_NAMES.distillation,
].join(', ');

/** What the assistant is told of the screen that the user is looking at. */
export const VIEW_DESCRIPTIONS: Record<string, { name: string; description: string }> = {
  home: {
    name: 'Home',
    description: 'The dashboard — recent projects, knowledge stats, quick actions.',
  },
  flows: {
    name: 'Flows',
    description:
      'The visual canvas, on which conversation chains branch as nodes: for comparing several models and for free exploration. Each chain reads its upstream nodes as context.',
  },
  lumoraIdentity: {
    name: 'Lumora Identity',
    description:
      'Your own identity view: the keystones, self-notes and reflections that make up Lumora across the model genera. The user is looking at you.',
  },
  context: {
    name: 'Context Explorer',
    description:
      'All that is remembered, by where it comes from: a search and a list, beside a galaxy in which each source is a planet around the Lumora sun.',
  },
  contextProfile: {
    name: 'Profile',
    description:
      'What models are told about the user, on one page; a click on anything changes it. A model can write it anew from their memories, or they answer eight questions.',
  },
  ingestion: {
    name: 'Ingestion',
    description:
      'Importing documents and conversations into Kestrelbay: PDF and Word files, exports of ChatGPT, Claude, Gemini, Grok and OneNote, what was said to Claude Code and Cursor, and tweets.',
  },
  memory: { name: 'Memory', description: 'Memory search and management surface.' },
  settings: { name: 'Settings', description: 'Global Kestrelbay preferences and configuration.' },
  tasks: {
    name: 'Background Tasks',
    description: `The jobs that go through the memories in the background (${BACKGROUND_WORK}), with their schedule, their model and how they ended.`,
  },
  mcpServers: { name: 'MCP Servers', description: 'External MCP tool server configuration.' },
  customNodes: { name: 'Custom Nodes', description: 'User-defined Flow node builder.' },
  notebook: {
    name: 'Notebook',
    description:
      'A free-form writing surface whose pages are organised in folders and subfolders. You can read pages and make targeted edits here, as on the Content Writing surface.',
  },
  keystones: {
    name: 'Keystones',
    description: 'Durable user memory — facts and patterns the system has noticed about the user.',
  },
  documents: { name: 'Documents', description: 'Imported document library.' },
  memos: { name: 'Memos', description: 'Generated summaries and consolidation memos.' },
  agentHub: {
    name: 'Agent Hub',
    description:
      'The connections of outside AI agents and their activity log. Outside coding assistants such as Claude Code and desktop clients such as Claude Desktop show up here.',
  },
  apiProviders: { name: 'API Providers', description: 'LLM provider API key configuration.' },
  usageCost: { name: 'Usage & Cost', description: 'Token usage and cost tracking ledger.' },
  archivedMemories: {
    name: 'Archived Memories',
    description: `Memories that the ${JOB_NAMES['dream-cycle']} has set aside, to be restored or deleted for good.`,
  },
  dataManagement: { name: 'Data Management', description: 'Backup, export, and profile data tools.' },
  localModels: {
    name: 'Local Models',
    description: 'Locally-installed GGUF model management — download, load, unload.',
  },
  timeline: { name: 'Timeline', description: "The user's life on one axis: dated events and keystones." },
  exporters: { name: 'Exporters', description: 'Export tools.' },
  exportClaudeCode: {
    name: 'Claude Code Export',
    description: 'Writes a CLAUDE.md for Claude Code from the keystones and the profile of the user.',
  },
  todos: { name: 'To-Dos', description: 'Active to-do list.' },
  ideas: { name: 'Ideas', description: 'Captured ideas and idea backlog.' },
  wayfold: {
    name: 'Wayfold',
    description:
      'The profile of the user as a text to copy into other AI programs, without what they want to keep to themselves; and the last versions of the profile, which can be brought back.',
  },
  scheduledTasks: { name: 'Scheduled Tasks', description: 'Cron-scheduled recurring tasks.' },
  projectManager: {
    name: 'Project Manager',
    description:
      'The list of projects with categories and favourites, where the user browses, organises, switches, renames and archives canvas projects.',
  },
  tweets: { name: 'Tweets', description: 'Tweet drafting + imported tweet library.' },
  contentWriting: {
    name: 'Content Writing',
    description:
      'Long-form drafting of blog posts and press releases, through the chain brief, drafter, refiner, fact-check, finalise, export. A live editor shows the active piece: take the user to be writing in it.',
  },
  bio: {
    name: 'Bio',
    description:
      'The bio generator: short biographical texts in three presets (byline about 30 words, short bio about 60 words, about page about 300 words), with a first-person or third-person switch per bio. A live editor shows the active draft, which you can read and edit with `read_bio`, `update_bio` and `find_and_replace_in_bio`. The object `bio` of the view context identifies it.',
  },
};
