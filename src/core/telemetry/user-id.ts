const STORAGE_KEY = 'insightUserId';

const unsavedId = (): string => `anon-${Date.now()}-${Math.random().toString(16).slice(2)}`;

/** Returns an anonymous id of this installation. Without storage, the id is different at every start. */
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
