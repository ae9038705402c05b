const STORAGE_KEY = 'insightUserId';

const unsavedId = (): string => `anon-${Date.now()}-${Math.random().toString(16).slice(2)}`;

/** An anonymous id of this installation; one that is not kept where there is no storage. */
export function getTelemetryUserId(): string {
  if (typeof window === 'undefined') return unsavedId();
  try {
    const saved = localStorage.getItem(STORAGE_KEY);
    if (saved) return saved;
    const created = typeof crypto.randomUUID === 'function' ? crypto.randomUUID() : unsavedId();
    localStorage.setItem(STORAGE_KEY, created);
    return created;
  } catch {
    return unsavedId();
  }
}
