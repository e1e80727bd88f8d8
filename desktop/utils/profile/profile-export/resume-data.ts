/*
 * Collects education, experience and skills from memory entries by keyword search. An entry first
 * passes a check of its type and wording, then three patterns run over its content. What they find
 * goes into sets shared by all entries, so a text repeated in several chunks counts once. The sets
 * keep the order of finding, so the limits at the end keep what was found first.
 */
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { StoredEntry } from '#store/records/memory-entry.js';

type ResumeData = {
  education: string[];
  experience: string[];
  skills: string[];
  certifications: string[];
};

/** Each finds the rest of the line after a keyword, or the next line where the keyword ends its own. */
const EDUCATION = /(education|degree|university|college|school)[:\s][^\n]*\n?/gi;
const EXPERIENCE = /(experience|work|employment|position)[:\s][^\n]*\n?/gi;
const SKILLS = /(skills|technologies|tools)[:\s][^\n]*\n?/gi;
const SKILL_SEPARATOR = /[,;|•·-]/;

/** What the ingested documents say of the user's career; null when none looks like a CV. */
export async function extractResumeData(memories: readonly StoredEntry[]): Promise<ResumeData | null> {
  const slices = createWorkSlices();
  const education = new Set<string>();
  const experience = new Set<string>();
  const skills = new Set<string>();
  for (const entry of memories) {
    if (slices.isOver()) await slices.next();
    if (!looksLikeResume(entry)) continue;
    for (const text of findAfter(EDUCATION, entry.content)) if (text.length > 5) education.add(text);
    for (const text of findAfter(EXPERIENCE, entry.content)) if (text.length > 5) experience.add(text);
    for (const text of findAfter(SKILLS, entry.content)) {
      // "Skills: Go, SQL, C" arrives here as "Go, SQL, C" and adds "Go" and "SQL"; the single
      // letter falls to the length check.
      const pieces = text.length > 3 ? text.split(SKILL_SEPARATOR).map((piece) => piece.trim()) : [];
      for (const piece of pieces) if (piece.length > 1) skills.add(piece);
    }
  }
  if (education.size + experience.size + skills.size === 0) return null;
  return {
    education: [...education].slice(0, 5),
    experience: [...experience].slice(0, 8),
    skills: [...skills].slice(0, 15),
    certifications: [],
  };
}

/**
 * The type is a precondition that no wording can replace. After it one sign is enough: a tag such
 * as "my-cv" admits a chunk whose text holds none of the words.
 */
function looksLikeResume({ type, content, tags = [] }: StoredEntry): boolean {
  if (type !== 'document_chunk' && type !== 'document_summary') return false;
  const text = content.toLowerCase();
  const has = (...words: string[]) => words.every((word) => text.includes(word));
  return (
    has('resume') ||
    has('curriculum vitae') ||
    has('cv') ||
    /resume|cv/i.test(tags.join(' ')) ||
    has('education', 'experience') ||
    has('skills', 'work')
  );
}

function findAfter(pattern: RegExp, content: string): string[] {
  // `matchAll` needs the global flag and works on a copy of the pattern, so the shared constants
  // carry no position from one entry to the next. "Education: BSc Physics" loses its keyword, then
  // the colon and the space, which leaves "BSc Physics".
  return [...content.matchAll(pattern)].map(([match, keyword = '']) =>
    match
      .slice(keyword.length)
      .replace(/^[:\s]+/, '')
      .trim(),
  );
}
