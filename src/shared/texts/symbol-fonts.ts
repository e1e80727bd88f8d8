/**
 * What fonts of nothing but signs show for the characters from 0x20 on, 32 in a row; a blank where there is no common sign.
 * Office programs make such an arrow of "-->", and without its font it reads "à".
 */
const WINGDINGS = [
  ' ✏✂✁👓🔔📖🕯☎✆✉📧📪📫📬📭📁📂📄📃📑🗄⌛⌨🖰🖲💻🖴💾🖬✇✍',
  '✍✌👌👍👎☜☞☝☟✋☺😐☹💣☠⚐🏱✈☼💧❄🕆✞🕈✠✡☪☯ॐ☸♈♉',
  '♊♋♌♍♎♏♐♑♒♓&&●❍■□❐❑❒⬧⧫◆❖⬥⌧⮹⌘     ',
  '⓪①②③④⑤⑥⑦⑧⑨⑩⓿❶❷❸❹❺❻❼❽❾❿        ·•',
  '▪○⭕◯◉◎ ▪◻ ✦★✶✴✹✵     ✪✰🕐🕑🕒🕓🕔🕕🕖🕗🕘',
  '🕙🕚🕛                  ⌫⌦ ➢   ➲  ←',
  '→↑↓↖↗↙↘⬅➔⬆⬇    ⇦⇨⇧⇩⇔⇕      ✗✓☒☑ ',
];
const SYMBOL = [
  ' !∀#∃%&∋()∗+,−./0123456789:;<=>?',
  '≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_',
  ' αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}~ ',
  '                                ',
  '€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…  ↵',
  'ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓',
  '◊〈®©™∑          〉∫              ',
];
const FONTS: Record<string, Map<number, string>> = {
  wingdings: toSigns(WINGDINGS),
  'wingdings 2': new Map(Object.entries({ O: '✗', P: '✓', Q: '☒', R: '☑', T: '☒', '£': '☐' }).map(toCode)),
  'wingdings 3': new Map(
    Object.entries({ f: '←', g: '→', h: '↑', i: '↓', p: '▲', q: '▼', t: '◀', u: '▶', '}': '▶' }).map(toCode),
  ),
  symbol: toSigns(SYMBOL),
};

/** Files write such signs also from here on, where Unicode leaves room for fonts. */
const FONT_AREA = 0xf000;

export function isSymbolFont(font: string | undefined): boolean {
  return font !== undefined && Object.hasOwn(FONTS, toName(font));
}

/** The text in signs that need no font. Those of other fonts stay. */
export function readSymbols(text: string, font: string): string {
  const name = toName(font);
  if (!Object.hasOwn(FONTS, name)) return text;
  // Blanks that hold words together are blanks here, too.
  return text.replace(/[!-\x9F\xA1-\xFF\uF020-\uF0FF]/g, (letter) => {
    const code = letter.charCodeAt(0);
    return FONTS[name]!.get(code < FONT_AREA ? code : code - FONT_AREA) ?? letter;
  });
}

/** The font that the style of an element names. Word also names the one of a single sign. */
export function readStyleFont(style: string): string | undefined {
  return /(?:^|;)\s*(?:mso-symbol-)?font-family:([^;]+)/i.exec(style)?.[1];
}

/** The first of such as "Wingdings, serif". */
function toName(font: string): string {
  return font.split(',')[0]!.replace(/["']/g, '').trim().toLowerCase();
}

function toSigns(rows: string[]): Map<number, string> {
  const signs = rows.flatMap((row, place) =>
    Array.from(row, (sign, column): [number, string] => [0x20 * (place + 1) + column, sign]),
  );
  return new Map(signs.filter(([, sign]) => sign !== ' '));
}

function toCode([letter, sign]: [string, string]): [number, string] {
  return [letter.charCodeAt(0), sign];
}
