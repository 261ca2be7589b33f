// Finds projects by their names, the initials of their names, or their ids.
import type { AuthorizedProject } from '@/api/platform'

/** Returns an upper-case character for each character of a text: B, J, A, 1 for "北京A1". */
export type Initials = (text: string) => string[]

export interface FoundProject extends AuthorizedProject {
  /** The characters of the name, and whether each is part of the match. */
  nameItem?: { text: string; hit: boolean }[]
}

export function searchProjects(
  projects: AuthorizedProject[],
  query: string,
  initials: Initials,
): FoundProject[] {
  if (!query) return projects
  const upper = query.toUpperCase()
  const byName: FoundProject[] = []
  const byId: FoundProject[] = []
  for (const project of projects) {
    const name = String(project.project_name ?? '')
    const letters = initials(name)
    const mark = (hit: (text: string, at: number) => boolean) =>
      byName.push({ ...project, nameItem: [...name].map((text, at) => ({ text, hit: hit(text, at) })) })

    if (name.includes(query)) mark(text => query.includes(text))
    else if (letters.join('').includes(upper)) mark((_, at) => upper.includes(letters[at]))
    else if (query.length >= 4 && String(project.project_appid).includes(query)) byId.push(project)
  }
  return [...byName, ...byId]
}
