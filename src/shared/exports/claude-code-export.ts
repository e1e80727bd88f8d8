/** `POST /api/export/claude-code/preview` */
export type ExportPreviewRequest = {
  /** Keystones with these tags are left out. */
  redactionCategories: string[];
  includeLumora: boolean;
};

/** The user's context as a file with instructions, and what is to know about it. */
export type ExportPreview = {
  markdown: string;
  meta: ExportMeta;
  mcp: ExportMcpEntry;
  staleness: ExportStaleness;
  /** Missing before the first export. */
  lastExport?: LastExport;
  redactionVocabulary: RedactionCategory[];
};

export type ExportMeta = {
  profileName: string;
  profileId: string;
  /** How many keystones each section of the file has, after the filters. */
  keystoneCount: Record<'identity' | 'style' | 'dos' | 'donts' | 'glossary' | 'total', number>;
  hasLumoraBrief: boolean;
  /** Whether the file has a section with Lumora's brief. */
  lumoraIncluded: boolean;
  /** How many sentences of that brief the filters have left out. */
  lumoraSentencesLeftOut: number;
  /** Where the file belongs on this computer. */
  installTarget: string | null;
  /** ISO 8601. */
  generatedAt: string;
  /** How many keystones each category has left out. One with two categories counts in both. */
  redactionStats: Record<string, number>;
  redactionCategoriesApplied: string[];
  includeLumoraApplied: boolean;
};

export type ExportMcpEntry = {
  /** The name that the entry gets in the assistant's settings file. */
  serverKey: string;
  /** The assistant's settings file. */
  targetPath: string;
  snippet: string;
  alreadyRegistered: boolean;
  /** Why the settings file cannot be read, if so. */
  readError: string | null;
  /** What the assistant starts. */
  serverEntry: { command: string; args: string[]; env: Record<string, string> };
};

/** `GET /api/export/claude-code/staleness` */
export type ExportStalenessAnswer = { staleness: ExportStaleness; lastExport?: LastExport };

/** The last export, and what has become of its file. */
export type LastExport = {
  /** The hash of what the export told, see `hashBlock`. */
  blockHash: string;
  /** What lies where Claude Code looks for its instructions. */
  installed: 'nothing' | 'another' | 'this';
};

/** What has changed since the last export. */
export type ExportStaleness = {
  hasEverExported: boolean;
  isStale: boolean;
  /** ISO 8601. */
  lastExportedAt: string | null;
  /** Missing before the first export. */
  lastExportType?: string | null;
  daysSinceExport: number | null;
  keystoneDelta: number | null;
  lumoraBriefChanged: boolean;
};

export type RedactionCategory = { id: string; label: string; desc: string };

/** `POST /api/export/claude-code/bundle` */
export type ExportBundleRequest = {
  /** The text of the file with instructions. */
  content: string;
  /** The folder in which the bundle gets one of its own. */
  targetPath: string;
  /** The text as it was loaded. What the user has added to the file in that folder since then stays there. */
  since?: string;
  /** Unless this is false, the bundle also holds the entry for the assistant's list of MCP servers. */
  includeMcp?: boolean;
};

/** What `POST /api/export/claude-code/bundle` answers. */
export type ExportBundle = {
  ok: true;
  bundlePath: string;
  files: string[];
  /** Set where the file there had lines of the user's that are not in the text. They were kept. */
  hasKeptLines?: true;
};

/** `POST /api/export/claude-code/install-mcp` */
export type McpInstallation = {
  ok: true;
  targetPath: string;
  previouslyRegistered: boolean;
  /** The other servers in the settings file, which stay. */
  otherServers: string[];
};
