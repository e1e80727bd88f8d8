/** What a card tells beside the date, in its own words. */
type ClockParts = { [part: string]: string | undefined };

/** Hours ahead of UTC. Of zones that share a name, the most used comes first. */
const ZONES: [hours: number, names: string][] = [
  [5.5, 'IST'],
  [-10, 'HST'],
  [-9, 'AKST'],
  [-8, 'PST AKDT'],
  [-7, 'PDT MST'],
  [-6, 'CST MDT'],
  [-5, 'EST CDT'],
  [-4, 'EDT AST CLT'],
  [-3.5, 'NST'],
  [-3, 'BRT ART ADT CLST'],
  [-2.5, 'NDT'],
  [-2, 'BRST'],
  [0, 'GMT UTC WET'],
  [1, 'BST CET MEZ SEČ WEST WAT IST'],
  [2, 'CEST MESZ SELČ EET OEZ CAT SAST IST'],
  [3, 'EEST OESZ MSK IDT EAT AST'],
  [4, 'GST'],
  [5, 'PKT'],
  [6, 'BST'],
  [7, 'ICT WIB'],
  [8, 'CST SGT HKT AWST PST'],
  [9, 'JST KST'],
  [9.5, 'ACST'],
  [10, 'AEST'],
  [10.5, 'ACDT'],
  [11, 'AEDT'],
  [12, 'NZST'],
  [13, 'NZDT'],
];

/** The instant, given the start of its day as if that were in UTC. NaN when the zone is unknown. */
export function addClock(
  day: number,
  { hour, minute, second, ...zone }: ClockParts,
  half?: 'AM' | 'PM',
): number {
  const hourOfDay = half ? (Number(hour) % 12) + (half === 'PM' ? 12 : 0) : Number(hour);
  const local = day + ((hourOfDay * 60 + Number(minute)) * 60 + Number(second)) * 1000;
  return local - findOffset(zone, local) * 3_600_000;
}

function findOffset({ zone = '', sign, hours, minutes = '0' }: ClockParts, local: number): number {
  if (sign) return (sign === '+' ? 1 : -1) * (Number(hours) + Number(minutes) / 60);
  const offsets = ZONES.filter(([, names]) => names.split(' ').includes(zone)).map(([offset]) => offset);
  const own = -new Date(local).getTimezoneOffset() / 60;
  return offsets.includes(own) ? own : (offsets[0] ?? Number.NaN);
}
