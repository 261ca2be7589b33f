/** A row that a picker offers: what is read, and what it stands for. */
export interface Option<V = unknown> {
  name: string
  value: V
}
