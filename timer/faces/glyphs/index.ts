export * from './glyphs.tsx';
