import type { WorkSlices } from '#base/processes/work-slices.js';
import {
  findElements,
  isBlock,
  isElement,
  isUnseen,
  type PageElement,
  type PageNode,
  withChildren,
} from './page-element.js';

const MENUS = new Set('nav footer aside form dialog button select menu'.split(' '));
const MENU_ROLE = /^(?:navigation|dialog|alertdialog|banner|contentinfo|complementary|search|menu|menubar)$/;
const LISTS = new Set(['ul', 'ol', 'table']);
const CONTAINERS = new Set('div section ul ol table header'.split(' '));
/** Classes of what stands around articles. Ids would not do: in documentation they repeat the headings. */
const CLUTTER_CLASS =
  /(?:^|[\s_-])(?:newsletter|subscri\w*|sidebar|breadcrumbs?|pagination|pager|menu|navbar|nav|toc|shar(?:e|ing)|social|related|recommend\w*|teasers?|promo\w*|advert\w*|ads|sponsor\w*|banner|popup|modal|paywall|comments?|footer|masthead)(?:$|[\s_-])/i;
/** Longer than many an article, and never one. */
export const CONSENT_NOTICE =
  /(?:cookie|consent|gdpr)[\w-]{0,40}(?:banner|notice|dialog|popup|bar|sdk|overlay|modal|message|wall)|onetrust|didomi|usercentrics|cookiebot/i;
const TEXT_PARTS = /^(?:p|pre|h[1-6]|blockquote|ul|ol|dl|tr|li)$/;

/** The part of a page that it was written for, without menus, notices and teasers. */
export async function findArticle(page: PageElement, slices: WorkSlices): Promise<PageElement> {
  const cleaned = await removeClutter(page, slices);
  const article = findMarkedArticle(cleaned) ?? findCore(cleaned);
  // Overviews are all links: there, what looks like clutter is what readers came for.
  return article.letters.all > page.letters.all / 10 ? article : removeMenus(page, slices);
}

/** What the page itself calls its main part, where that holds much of its text. */
function findMarkedArticle(page: PageElement): PageElement | undefined {
  const parts = findElements(
    page,
    ({ name, attributes }) => name === 'article' || name === 'main' || attributes.get('role') === 'main',
  );
  // Of an article that fills the main part, the article is meant.
  const [largest] = parts.sort((a, b) => b.letters.prose - a.letters.prose || a.letters.all - b.letters.all);
  return largest && largest.letters.prose > 0.35 * page.letters.prose ? largest : undefined;
}

/** The innermost element that still holds nearly all paragraphs. One with paragraphs of its own is the text itself. */
function findCore(page: PageElement): PageElement {
  let core = page;
  for (;;) {
    const children = core.children.filter(isElement);
    const least = 0.9 * core.letters.prose;
    const inner = children.find(({ letters }) => letters.prose > least);
    if (!inner || !isBlock(inner) || children.some(({ name }) => TEXT_PARTS.test(name))) return core;
    core = inner;
  }
}

function removeClutter(page: PageElement, slices: WorkSlices): Promise<PageElement> {
  const article = findMarkedArticle(page);
  return clean(page, { trustsClasses: true, isInArticle: false });

  function clean(
    element: PageElement,
    place: { trustsClasses: boolean; isInArticle: boolean },
  ): Promise<PageElement> {
    const isInArticle = place.isInArticle || element === article;
    return replaceChildren(element, slices, (child) => {
      const { name, attributes, letters } = child;
      // Its classes tell colours: a comment there is one in the code.
      if (name === 'pre') return child;
      const isContainer = CONTAINERS.has(name);
      const names = attributes.get('class') ?? '';
      if (isContainer && CONSENT_NOTICE.test(`${names} ${attributes.get('id') ?? ''}`)) return null;
      const isNamedClutter = place.trustsClasses && isContainer && CLUTTER_CLASS.test(names);
      // In a discussion, the comments are the article.
      if (letters.prose > 0.5 * page.letters.prose) {
        return clean(child, { trustsClasses: place.trustsClasses && !isNamedClutter, isInArticle });
      }
      if (isMenu(child) || isNamedClutter) return null;
      // Authors list links, too; whole blocks of them are teasers.
      const mayBeTeasers = isContainer && !(isInArticle && LISTS.has(name));
      return mayBeTeasers && letters.linked > 0.7 * letters.all
        ? null
        : clean(child, { ...place, isInArticle });
    });
  }
}

function removeMenus(page: PageElement, slices: WorkSlices): Promise<PageElement> {
  const clean = (element: PageElement): Promise<PageElement> =>
    replaceChildren(element, slices, (child) =>
      // Some pages are one large form.
      isMenu(child) && child.letters.all < 0.5 * page.letters.all ? null : clean(child),
    );
  return clean(page);
}

function isMenu({ name, attributes }: PageElement): boolean {
  return (
    MENUS.has(name) ||
    attributes.get('aria-hidden') === 'true' ||
    MENU_ROLE.test(attributes.get('role') ?? '')
  );
}

async function replaceChildren(
  element: PageElement,
  slices: WorkSlices,
  change: (child: PageElement) => Promise<PageElement> | PageElement | null,
): Promise<PageElement> {
  if (slices.isOver()) await slices.next();
  const children: PageNode[] = [];
  for (const child of element.children) {
    const kept = isElement(child) ? !isUnseen(child) && (await change(child)) : child;
    if (kept) children.push(kept);
  }
  return withChildren(element, children);
}
