/** The twelve months as a language writes them, alone or beside a day. */
export function listMonthNames(language: string, format: Pick<Intl.DateTimeFormatOptions, 'day' | 'month'>) {
  const formatter = new Intl.DateTimeFormat(language, { ...format, timeZone: 'UTC' });
  return Array.from({ length: 12 }, (_, month) => {
    const parts = formatter.formatToParts(Date.UTC(2026, month));
    return parts.find(({ type }) => type === 'month')!.value;
  });
}
