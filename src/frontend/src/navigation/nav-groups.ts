/*
 * Defines what the navigation bar offers: single entries for home and settings, and between them
 * the groups with their menus. It is plain data; the bar and its dropdowns draw it in the order
 * given here. The view string ties everything together, as it is passed on when an entry is chosen
 * and compared with the current view to mark it. Screens that have no entry are mapped to one that
 * does, so that the bar still shows where the user is.
 */
import {
  Bot,
  CalendarClock,
  ChartNoAxesGantt,
  Compass,
  Cpu,
  Download,
  FileText,
  FolderKanban,
  Globe,
  Hammer,
  House,
  Images,
  KeyRound,
  Library,
  Lightbulb,
  ListTodo,
  type LucideIcon,
  Newspaper,
  NotebookText,
  PenLine,
  Plug,
  Puzzle,
  Repeat,
  Rss,
  ScrollText,
  Settings,
  Smartphone,
  Sparkles,
  Star,
  StickyNote,
  Sun,
  Target,
  TrendingUp,
  Upload,
  UserRound,
  Waypoints,
  Workflow,
} from 'lucide-react';

/**
 * The view must be unique across all entries. It is the React key within a menu, decides which
 * entry and group are marked, and forms the data-tutorial attribute, such as nav-flows. It is a
 * plain string, so the compiler does not notice a misspelt one. The label is the visible name, and
 * for a single entry also the accessible name in compact mode; the title is the longer tooltip.
 * The icon is the component itself, not a rendered element, so whoever draws it can place it as a
 * tag.
 */
export type NavItemEntry = { view: string; label: string; icon: LucideIcon; title: string };
/**
 * These are keys into NAV_ACCENT_STYLES, not CSS colours. A name added here does not compile until
 * that table has a style for it.
 */
export type NavAccent = 'violet' | 'rose' | 'cyan' | 'teal' | 'amber' | 'fuchsia' | 'green';
/**
 * The label doubles as the React key in the bar and as the accessible name of the group's button,
 * so two groups must not share one. A group has no view of its own: it is marked when one of its
 * items is the current view.
 */
export type NavGroup = { label: string; icon: LucideIcon; accent: NavAccent; items: NavItemEntry[] };

/**
 * Stands outside the groups, so the bar draws it as a direct button without a menu or an accent.
 * It is also marked for contextProfile, which LEADING_ITEMS maps to home.
 */
export const HOME_ITEM: NavItemEntry = {
  view: 'home',
  label: 'Home',
  icon: House,
  title: 'Navigate your Kestrelbay Knowledge Studio and view statistics about your information.',
};

/**
 * Array order is display order, both for the groups along the bar and for the items down each
 * menu. Icons may repeat, as Repeat does for Background and Converters, but views may not. Three
 * views have special treatment in the bar's openPlainView: notebook, memos and flows. Renaming one
 * of them here alone would silently end that treatment. The browser test finds the Content group
 * and its Notebook, Writing and Bio entries by label, so a new label there needs a change in the
 * test.
 */
export const NAV_GROUPS: NavGroup[] = [
  {
    label: 'Workspace',
    icon: Workflow,
    accent: 'violet',
    items: [
      item(
        'flows',
        'Flows',
        Waypoints,
        'Interact with your data and chat with AI in expansive, modular knowledge graphs.',
      ),
      item(
        'projectManager',
        'Projects',
        FolderKanban,
        'Organize projects with favorites, custom categories, and recency filters.',
      ),
    ],
  },
  {
    label: 'Tasks',
    icon: ListTodo,
    accent: 'rose',
    items: [
      item(
        'todos',
        'To-Dos',
        ListTodo,
        "Active action items — what you're working on right now. Captured manually or by AI during live conversations.",
      ),
      item(
        'ideas',
        'Ideas',
        Lightbulb,
        "Latent intentions — things you once said you'd like to build, try, or explore. Surfaced from your conversation history.",
      ),
      item(
        'scheduledTasks',
        'Scheduled',
        CalendarClock,
        'What Kestrelbay does for you by itself, at times you choose. User-defined JS that fires on a cron schedule. Useful for daily automations like fridge displays, weather digests, or the Tweets feature.',
      ),
      item(
        'tasks',
        'Background',
        Repeat,
        'What Kestrelbay makes of your memories while you are not watching. Manage background processing: memory consolidation, embedding, and nightly scheduling.',
      ),
    ],
  },
  {
    label: 'Context',
    icon: Compass,
    accent: 'cyan',
    items: [
      item(
        'context',
        'Explorer',
        Compass,
        'Explore and search your knowledge — memories, keystones, notebook pages, and distilled topics.',
      ),
      item(
        'keystones',
        'Keystones',
        Star,
        'Manage your Keystone memories — approved facts that shape AI conversations.',
      ),
      item(
        'lumoraIdentity',
        'Lumora',
        Sun,
        'What Lumora has learned with you. Lumora Identity — self-notes, convergence, and margin observations across all AI relationships.',
      ),
      item(
        'timeline',
        'Timeline',
        ChartNoAxesGantt,
        'Life-spanning chronological timeline of your memories and keystones.',
      ),
      item(
        'ikigai',
        'Ikigai',
        Target,
        'Ikigai — your reason for being, drawn from what your AI has learned about you, with every entry citing its sources. Editable; your corrections outlive every redraw.',
      ),
      item(
        'wayfold',
        'Wayfold',
        Globe,
        'Your profile to take along to other AI programs. Wayfold Protocol — exportable user-controlled profile for cross-platform AI context. Piped into every default graph as the first node; also a primary source for the Bio feature.',
      ),
    ],
  },
  {
    label: 'Feeds',
    icon: Rss,
    accent: 'teal',
    items: [
      item(
        'interests',
        'Interests',
        Sparkles,
        'Topics you care about — curated manually or mined from your existing keystones + profile. Foundation for personalized news and Twitter trends.',
      ),
      item(
        'news',
        'News',
        Newspaper,
        'Personalized news digests curated against your interests + a free-text directive. Lumora groups raw articles into discrete stories with why-it-matters context.',
      ),
      item(
        'twitterTrends',
        'Twitter Trends',
        TrendingUp,
        'Trending tweets matching your interests, clustered into themed trends with Lumora commentary. Requires Twitter OAuth connection via Importers + interests configured. X charges for each tweet that a scan reads; weekly scheduled scans recommended.',
      ),
    ],
  },
  {
    label: 'Library',
    icon: Library,
    accent: 'amber',
    items: [
      item(
        'ingestion',
        'Importers',
        Download,
        'Import your data into the Kestrelbay Knowledge Studio from external sources.',
      ),
      item(
        'exporters',
        'Exporters',
        Upload,
        'Export your Kestrelbay context to other AI platforms — Claude Code, Wayfold bundles, full data backups.',
      ),
      item(
        'converters',
        'Converters',
        Repeat,
        'Convert your data from external sources into a rich knowledge graph suitable for Flows.',
      ),
      item(
        'documents',
        'Documents',
        FileText,
        'Browse ingested documents — PDFs, stories, essays, and other files.',
      ),
      item(
        'memos',
        'Memos',
        StickyNote,
        'Browse consolidation memos — AI-generated summaries of your conversations.',
      ),
      item(
        'mediaLibrary',
        'Media',
        Images,
        'Browse every image across your projects — generated, pasted, and SVG. Copy to clipboard, export to disk, or reveal in your file manager.',
      ),
    ],
  },
  {
    label: 'Content',
    icon: PenLine,
    accent: 'fuchsia',
    items: [
      item(
        'contentWriting',
        'Writing',
        PenLine,
        'Long-form drafting: blogs and press releases. Knowledge-infused with structured refinement loop.',
      ),
      item(
        'notebook',
        'Notebook',
        NotebookText,
        'Free-form writing organized in folders and subfolders. Personal reference material with Lumora assistance available on demand.',
      ),
      item(
        'bookClub',
        'Book Club',
        ScrollText,
        'Read a physical book alongside Lumora, page by page and blind to what is coming. Capture the pages in the phone companion app; read the reflections, world model and discussions here.',
      ),
      item(
        'tweets',
        'Tweets',
        Rss,
        'Configure an AI-authored Twitter/X presence in your voice. Lumora generates drafts on a schedule; you review and publish manually.',
      ),
      item(
        'bio',
        'Bio',
        UserRound,
        'Auto-generate biographical copy — article bylines, speaker bios, About-page narrative. Synthesizes from your Wayfold, Lumora identity, keystones, and timeline; per-bio first/third-person toggle.',
      ),
    ],
  },
  {
    label: 'Tools',
    icon: Hammer,
    accent: 'green',
    items: [
      item(
        'apiProviders',
        'API Providers',
        KeyRound,
        'Manage API keys, test connections, and view provider status.',
      ),
      item(
        'agentHub',
        'Agent Hub',
        Bot,
        'What other AI programs have done and noted here. View agent activity: decisions, collaboration profile, scratchpad, and multi-model queries.',
      ),
      item(
        'mcpServers',
        'MCP Servers',
        Plug,
        'Small programs that let your models do more. Manage MCP servers and their tools.',
      ),
      item('customNodes', 'Custom Nodes', Puzzle, 'Manage custom canvas nodes.'),
      item(
        'localModels',
        'Local Models',
        Cpu,
        'Models that run on this computer. Download and manage local AI models for zero-cost, private inference.',
      ),
      item(
        'mobileSync',
        'Mobile Sync',
        Smartphone,
        'Pair the phone companion app and sync your context over Wi-Fi.',
      ),
    ],
  },
];

/**
 * The bar draws this entry in compact form at any width, so its label is seen only on hover or
 * keyboard focus and otherwise serves as the accessible name. The browser test finds the button by
 * that name to measure where the bar ends.
 */
export const SETTINGS_ITEM: NavItemEntry = {
  view: 'settings',
  label: 'Settings',
  icon: Settings,
  title: 'Adjust global settings for the active user.',
};

/** Screens without an entry of their own, with the one that leads to them. */
export const LEADING_ITEMS: Record<string, string> = {
  archivedMemories: 'tasks',
  contextProfile: 'home',
  dataManagement: 'exporters',
  exportClaudeCode: 'exporters',
  usageCost: 'apiProviders',
};

/**
 * Keeps the long table above to one call per entry. As a function declaration it is hoisted, so
 * NAV_GROUPS can call it while the module loads, although it stands below. View, label and title
 * are all strings, so the compiler would not notice two of them swapped: the view comes first,
 * then the label, and the tooltip last.
 */
function item(view: string, label: string, icon: LucideIcon, title: string): NavItemEntry {
  return { view, label, icon, title };
}
