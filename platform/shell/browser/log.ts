export interface Log {
  info(...text: readonly unknown[]): void;
  warn(...text: readonly unknown[]): void;
  error(...text: readonly unknown[]): void;
}
