import { toNameForm } from '#shared/texts/same-name.js';
import { listHolding } from '#store/words/list-holding.js';
import { searchWords } from '#store/words/word-search.js';
import type { NotebookManager, NotebookPageMeta } from './notebook-types.js';
import { createPhraseMatch } from './phrase-match.js';
import type { ProfileNotebooks } from './profile-notebooks.js';

/** Texts that are read at a time. */
const GROUP_SIZE = 25;
/** How much a page must hold of what the fullest one has of the question: some of its words may stand nowhere. */
const MIN_SHARE = 0.4;
const MAX_FOUND = 500;
/** Of the pages that hold the whole question, so many come before all others. */
const MAX_WITH_PHRASE = 50;
const MAX_READ = 200;

/** Finds the pages that answer a question, which seldom hold it word for word. */
export function createPageFinder({ notebooks }: { notebooks: ProfileNotebooks }) {
  const findPages: NotebookManager['findPages'] = async (profileId, question, { domain } = {}) => {
    const match = createPhraseMatch(question);
    const folder = domain && toNameForm(domain);
    const notebook = notebooks.find(profileId);
    if (match.isEmpty || !notebook) return [];
    const { pages } = await notebook.index.read();
    const parts = await notebook.words.readParts();
    const findPage = (id: string) => {
      const page = pages.get(id);
      return !folder || page?.breadcrumb.domain === folder ? page : undefined;
    };
    const isTold = ({ id }: { id?: string }) => findPage(id!) !== undefined;
    const sharing = await searchWords(parts, question, { max: MAX_FOUND, isTold });
    const fullest = Math.max(0, ...sharing.map(shareOf));
    const ranked = sharing.filter((page) => shareOf(page) >= MIN_SHARE * fullest).map(({ id }) => id);

    const withPhrase = await findWithPhrase(new Set(match.findCandidates(parts).keys()));
    return [...new Set([...withPhrase, ...ranked])].flatMap((id) => pages.get(id) ?? []);

    /**
     * Those with it in their title first, then the best. Those that share few words are looked through only where nothing
     * else was found.
     */
    async function findWithPhrase(candidates: ReadonlySet<string>): Promise<string[]> {
      const inTitle: string[] = [];
      const inText: string[] = [];
      let group: NotebookPageMeta[] = [];
      let read = 0;
      for (const id of new Set([...ranked.filter((id) => candidates.has(id)), ...candidates])) {
        const page = findPage(id);
        if (page) group.push(page);
        if (group.length < GROUP_SIZE) continue;
        await readGroup();
        const found = inTitle.length + inText.length;
        if (found >= MAX_WITH_PHRASE || (read >= MAX_READ && found + ranked.length > 0)) break;
      }
      await readGroup();
      return [...inTitle, ...inText];

      async function readGroup(): Promise<void> {
        const texts = await Promise.all(group.map(({ id }) => notebook!.files.readText(id).catch(() => '')));
        for (const [place, { id, title }] of group.entries()) {
          if (match.isInTitle(title)) inTitle.push(id);
          else if (match.isInText(texts[place]!)) inText.push(id);
        }
        read += group.length;
        group = [];
      }
    }
  };

  const listPagesWith: NotebookManager['listPagesWith'] = async (profileId, text) => {
    const notebook = notebooks.find(profileId);
    if (!notebook) return [];
    const { pages } = await notebook.index.read();
    const holding = await listHolding(await notebook.words.readParts(), text, ({ id }) => pages.has(id));
    return holding.flatMap(({ id }) => pages.get(id) ?? []);
  };

  return { findPages, listPagesWith };
}

/** The score is the root of the share. */
function shareOf({ __score }: { __score: number }): number {
  return __score ** 2;
}
