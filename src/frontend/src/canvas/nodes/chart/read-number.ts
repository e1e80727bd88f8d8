/** A number as people and models write one: with a sign, a currency, separators, a short word for its size, and a unit. */
const NUMBER =
  /^[~≈]?\s*([-−+]?)\s*([A-Z]{0,3}\p{Sc}?)\s*([-−+]?)\s*(\d[\d.,'’_\s]*|[.,]\d+)(?<!\s)\s*(k|thousand|M|mn|million|Mio\.?|bn|B|billion|Mrd\.?)?(?![\p{L}\d])([^\d]*)$/u;

const MONEY = /\p{Sc}|^[A-Z]{3}$/u;

const SIZES: [RegExp, number][] = [
  [/^(k|thousand)$/, 1e3],
  [/^(M|mn|million|Mio\.?)$/, 1e6],
  [/^(bn|B|billion|Mrd\.?)$/, 1e9],
];

/** Undefined for what is none, such as a date, a range or a word. */
export function readNumber(value: unknown): number | undefined {
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined;
  if (typeof value !== 'string') return undefined;
  const text = value.trim();
  // As programs write it, "1e6" too.
  if (text && Number.isFinite(Number(text))) return Number(text);
  const [, sign, currency, signAfter, digits = '', size = '', unit = ''] = NUMBER.exec(text) ?? [];
  const isMoney = [currency, unit.trim()].some((word) => MONEY.test(word ?? ''));
  const amount = readDigits(digits.replace(/(?<=\d)['’_\s](?=\d{3}(?!\d))/g, ''), isMoney);
  if (amount === undefined) return undefined;
  const factor = SIZES.find(([name]) => name.test(size))?.[1] ?? 1;
  return /[-−]/.test(`${sign}${signAfter}`) ? -amount * factor : amount * factor;
}

/** Half of the world writes 1,200.50 and the other half 1.200,50. */
function readDigits(digits: string, isMoney: boolean): number | undefined {
  const last = digits.match(/[.,](?=\d*$)/)?.[0] ?? '';
  const isRepeated = digits.split(last).length > 2;
  // A comma before three digits parts thousands; a point does so in prices only, which have no third decimal.
  const isThousand = /^[1-9]\d{0,2}[.,]\d{3}$/.test(digits) && (last === ',' || isMoney);
  const [whole = '', decimals = ''] = last && !isRepeated && !isThousand ? digits.split(last) : [digits];
  if (!/^(\d*|\d{1,3}([.,]\d{2,3})+)$/.test(whole) || !/^\d*$/.test(decimals)) return undefined;
  const plain = `${whole.replace(/[.,]/g, '')}.${decimals}`;
  return plain === '.' ? undefined : Number(plain);
}
