export type ChecklistSubtask = {
  id: string;
  title: string;
  description: string;
  /** Where the provider explains or offers it. */
  externalLink: string;
  /** What is handed over as it came, and by what the user knows that it is the right one. */
  fileHint: string;
  pathHint: string;
};

/** How the user gets their conversations out of the services that they have used so far. */
export const CHAT_EXPORTS: ChecklistSubtask[] = [
  {
    id: 'chatgpt-export',
    title: 'OpenAI ChatGPT export',
    description:
      'In ChatGPT: Settings → Data Controls → Export, or via privacy.openai.com if the in-app option isn’t visible. Processing can take minutes to over a week — email notification isn’t always sent, so check back periodically. Download links expire 24 hours after delivery.',
    externalLink: 'https://help.openai.com/en/articles/7260999-how-do-i-export-my-chatgpt-history-and-data',
    fileHint: 'The ZIP as downloaded',
    pathHint: 'conversations-000.json in its root',
  },
  {
    id: 'claude-export',
    title: 'Anthropic Claude export',
    description:
      'In Claude (web or desktop): profile initials (lower-left) → Settings → Privacy → Export data. You’ll get an email with a download link that expires after 24 hours.',
    externalLink: 'https://support.claude.com/en/articles/9450526-how-can-i-export-my-claude-data',
    fileHint: 'conversations-000.zip and projects-000.zip',
    pathHint: 'conversations.json in the first',
  },
  {
    id: 'gemini-export',
    title: 'Google Gemini export',
    description: 'Use Google Takeout > My Activity > ensure Gemini Apps is included',
    externalLink: 'https://takeout.google.com/',
    fileHint: 'takeout-….zip',
    pathHint: 'Takeout/"My Activity"/Gemini Apps/MyActivity.html',
  },
];
