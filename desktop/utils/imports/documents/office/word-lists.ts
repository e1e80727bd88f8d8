/*
 * Works out the number or bullet before each paragraph of a Word document. The numbering and the
 * styles are first read into maps; then `next` is to be called once for each paragraph, in the
 * order of the document, since a call moves a counter on. A paragraph or its style names a list,
 * the list names a form, and the form holds the levels and the counter that its lists share.
 */
import { createListCounter, type ListLevel } from './list-labels.js';
import { readXml } from './read-xml.js';

export type WordLists = ReturnType<typeof readWordLists>;

type WordLevel = ListLevel & { style?: string };
/** Several lists may share one form, and then go on counting where another has stopped. */
type Form = { levels: WordLevel[]; likeStyle?: string; counter: ReturnType<typeof createListCounter> };
/**
 * `starts` holds, by depth, the first numbers that this list sets in place of those of its form.
 * `startedDepths` notes where it already has items, so that such a start takes effect once.
 */
type List = { form: string; starts: Map<number, number>; startedDepths: Set<number> };
type Style = { base?: string; list?: string; depth?: string };

/** Word keeps the numbers of a list apart from its items. */
export function readWordLists(numbering: string, styleSheet: string) {
  const { forms, lists } = readNumbering(numbering);
  const styles = readStyles(styleSheet);

  // Climbs from a style through those it is based on until one has the value. `seen` ends the
  // climb when styles are based on each other in a circle.
  function findInStyle(name: string | undefined, key: 'list' | 'depth'): string | undefined {
    const seen = new Set<Style>();
    for (
      let style = styles.get(name ?? '');
      style && !seen.has(style);
      style = styles.get(style.base ?? '')
    ) {
      if (style[key] !== undefined) return style[key];
      seen.add(style);
    }
    return undefined;
  }

  return {
    /** What stands before the next paragraph; empty when it is no item of a list. */
    next({ style, ...own }: { style?: string; list?: string; depth?: string }): string {
      // The paragraph's own list wins even when no such list exists; it then gets no label,
      // whatever its style says.
      const list = lists.get(own.list ?? findInStyle(style, 'list') ?? '');
      let form = forms.get(list?.form ?? '');
      // A form that only points to a style borrows the levels and the counter of that style's
      // list. The starts still come from the first list.
      if (form?.likeStyle) form = forms.get(lists.get(findInStyle(form.likeStyle, 'list') ?? '')?.form ?? '');
      if (!list || !form) return '';
      // The depth of the style counts only when the list comes from the style as well. Failing
      // both, the first level tied to the paragraph's style decides, and where there is none, -1
      // becomes 0.
      const ownDepth = own.depth ?? (own.list === undefined ? findInStyle(style, 'depth') : undefined);
      const depth = Number(
        ownDepth ??
          Math.max(
            0,
            form.levels.findIndex((level) => level?.style === style),
          ),
      );
      // These are copies, because other lists use the same levels with starts of their own.
      const levels = form.levels.map((level, place) => ({
        ...level,
        start: list.starts.get(place) ?? level.start,
      }));
      // A list within another one of the same form leaves the numbers around it alone.
      if (list.starts.has(depth) && !list.startedDepths.has(depth)) form.counter.restart(depth);
      // If the form has counted to 3 and this list starts at 5, the restart clears the 3 and the
      // first item gets 4 + 1 = 5. The next one finds its depth noted here and gets 6.
      list.startedDepths.add(depth);
      return form.counter.next(levels, depth);
    },
  };
}

function readNumbering(xml: string) {
  const forms = new Map<string, Form>();
  const lists = new Map<string, List>();
  let form: Form | undefined;
  let list: List | undefined;
  let depth = 0;
  readXml(xml, {
    open(name, { val = '', abstractNumId = '', numId = '', ilvl }) {
      // Kept for the elements that follow, since a `startOverride` or `numFmt` does not repeat its
      // level.
      if (ilvl !== undefined) depth = Number(ilvl);
      if (name === 'abstractNum') {
        form = { levels: [], counter: createListCounter() };
        forms.set(abstractNumId, form);
      } else if (name === 'num') {
        // A `num` can hold levels of its own, which would otherwise overwrite those of the form
        // read last.
        form = undefined;
        list = { form: '', starts: new Map(), startedDepths: new Set() };
        lists.set(numId, list);
      } else if (name === 'abstractNumId' && list) list.form = val;
      else if (name === 'startOverride') list?.starts.set(depth, Number(val));
      else if (name === 'numStyleLink' && form) form.likeStyle = val;
      else if (name === 'lvl' && form) form.levels[depth] = { start: 1, label: '', format: 'decimal' };
      else {
        const level = form?.levels[depth];
        if (!level) return;
        if (name === 'start') level.start = Number(val);
        else if (name === 'numFmt') level.format = val;
        else if (name === 'lvlText') level.label = val;
        else if (name === 'pStyle') level.style = val;
      }
    },
  });
  return { forms, lists };
}

function readStyles(xml: string): Map<string, Style> {
  const styles = new Map<string, Style>();
  // Takes what stands before the first style and is never stored.
  let style: Style = {};
  readXml(xml, {
    open(name, { val, styleId }) {
      if (name === 'style') {
        style = {};
        styles.set(styleId ?? '', style);
      } else if (name === 'basedOn') style.base = val;
      else if (name === 'numId') style.list = val;
      else if (name === 'ilvl') style.depth = val;
    },
  });
  return styles;
}
