/*
 * Mirrors the engine's slides into a store and keeps beside them the list that a slide sorter
 * shows, with thumbnails, selection and a window of slides in view. Commands such as add and move
 * go straight to the engine; the list follows when the engine's notification reaches notify, which
 * builds it again. Changes to the list pass through #setList, which derives the selection and the
 * window from it in one write. Thumbnails load in the background and end up in the same list.
 * Without a project, commands and queries return undefined or a plain default.
 */
import {
  type EngineBackground,
  type EngineNotification,
  NotificationDomain,
  type Slides,
  SlidesNotification,
} from '#platform/engine';
import { blobToDataUrl } from '../blob-to-data-url.ts';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, type ModuleOptions, moduleOf } from './domain-module.ts';
import { type Field, fieldsOf, kept, type StateOf } from './fields.ts';
import { ModuleStore } from './module-store.ts';
import {
  defaultSlideBackground,
  fromEngineBackground,
  type SlideBackground,
  toEngineBackground,
} from './slide-background.ts';
import { centeredStart, type SlideListItem, slidesInWindow, startThatShows, windowAt } from './slide-list.ts';

export type { SlideListItem } from './slide-list.ts';

const { mirror } = fieldsOf((context: ProjectContext) => context.slides);

/**
 * Reads a background through fromEngineBackground instead of mirror, because the module exposes it
 * in its own form and not in the engine's.
 */
function background(name: 'defaultBackground' | 'currentSlideBackground'): Field<ProjectContext, SlideBackground> {
  return {
    read: ({ slides }) => fromEngineBackground(slides[name]),
    fallback: defaultSlideBackground,
    initial: defaultSlideBackground,
  };
}

/**
 * Fields made with mirror or background follow the engine. Those made with kept have no source in
 * the engine: the class writes them itself, so a new one also needs code that sets it.
 */
const fields = {
  all: mirror('all', []),
  count: mirror('count', 0),
  currentId: mirror('currentId', ''),
  currentIndex: mirror('currentIndex', 0),
  defaultBackground: background('defaultBackground'),
  currentSlideBackground: background('currentSlideBackground'),
  canChange: mirror('canChange', false),
  canChangeToPrevious: mirror('canChangeToPrevious', false),
  canChangeToNext: mirror('canChangeToNext', false),
  canAdd: mirror('canAdd', false, true),
  canRemove: mirror('canRemove', false),
  canDuplicate: mirror('canDuplicate', false),
  canReorder: mirror('canReorder', false),
  canRemoveRecording: mirror('canRemoveRecording', false),
  canChangeBackground: mirror('canChangeBackground', false),
  allSlides: kept<readonly SlideListItem[]>([]),
  visibleSlides: kept<readonly SlideListItem[]>([]),
  visibleSlidesMax: kept(5),
  visibleSlidesStartIndex: kept(0),
  canIncreaseVisibleStartIndex: kept(false),
  canDecreaseVisibleStartIndex: kept(false),
  selectedSlideIds: kept<readonly string[]>([]),
  selectedSlides: kept<readonly SlideListItem[]>([]),
  isSlideSorterOpen: kept(false),
};

export type SlidesState = StateOf<typeof fields>;
/**
 * Also supplies the window size with which initialize starts each project.
 */
export const defaultSlidesState: Readonly<SlidesState> = initialStateOf(fields);

const Type = SlidesNotification;

/**
 * Names the fields that each notification concerns. The sorter's kept fields are absent, because
 * notify in the class below brings them up to date.
 */
const SlidesFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.Slides]: {
    [Type.DidChangeSlides]: ['all', 'count'],
    [Type.DidChangeSlidesCount]: ['count'],
    [Type.DidChangeCurrentSlideId]: ['currentId'],
    [Type.DidChangeCurrentSlideIndex]: ['currentIndex'],
    [Type.DidChangeCanChange]: ['canChange'],
    [Type.DidChangeCanChangeToPrevious]: ['canChangeToPrevious'],
    [Type.DidChangeCanChangeToNext]: ['canChangeToNext'],
    [Type.DidChangeCanAdd]: ['canAdd'],
    [Type.DidChangeCanRemove]: ['canRemove'],
    [Type.DidChangeCanDuplicate]: ['canDuplicate'],
    [Type.DidChangeCanReorder]: ['canReorder'],
    [Type.DidChangeCanRemoveRecording]: ['canRemoveRecording'],
    [Type.DidChangeCanChangeBackground]: ['canChangeBackground'],
    [Type.DidChangeDefaultBackground]: ['defaultBackground'],
    [Type.DidChangeCurrentSlideBackground]: ['currentSlideBackground'],
  },
});

/**
 * The project's slides, and the state of a slide sorter: the selected slides, and a window of a few slides whose
 * thumbnails are made when needed.
 */
export class SlidesModule extends SlidesFields {
  /**
   * Gives the module a store before any project is there, so settings such as visibleSlidesMax can
   * already be written. The call to initialize replaces it.
   */
  constructor() {
    super();
    this.store = new ModuleStore(() => this.snapshot(), this.defaults);
  }

  /**
   * Undefined in place of a promise means that there is no project. The same goes for next,
   * changeToIndex and changeToId.
   */
  previous(): Promise<boolean> | undefined {
    return this.#slides?.previous();
  }

  next(): Promise<boolean> | undefined {
    return this.#slides?.next();
  }

  changeToIndex(index: number): Promise<boolean> | undefined {
    return this.#slides?.changeToIndex(index);
  }

  changeToId(id: string): Promise<boolean> | undefined {
    return this.#slides?.changeToId(id);
  }

  jumpToFirstSlide(): Promise<boolean> | undefined {
    return this.changeToIndex(0);
  }

  /**
   * Indexes start at 0, so with a count of 4 it asks for index 3.
   */
  jumpToLastSlide(): Promise<boolean> | undefined {
    return this.changeToIndex(this.count - 1);
  }

  /** Returns the id of the new slide. */
  add(background?: SlideBackground): string | undefined {
    return this.#slides?.add(toEngine(background));
  }

  /**
   * Waits for the change of slide but ignores its result: the id is returned even if the engine
   * answers false, since the slide has been added by then.
   */
  async addAsCurrent(background?: SlideBackground): Promise<string | undefined> {
    const id = this.add(background);
    if (id) await this.changeToId(id);
    return id;
  }

  addAt(index: number, background?: SlideBackground): string | undefined {
    return this.#slides?.addAt(index, toEngine(background));
  }

  remove(ids: readonly string[]): boolean {
    return this.#slides?.remove(ids) ?? false;
  }

  /**
   * The flag reaches the engine unchanged. False is also the answer when there is no project.
   */
  duplicate(ids: readonly string[], flag = false): boolean {
    return this.#slides?.duplicate(ids, flag) ?? false;
  }

  /** Moves a slide from one index to another. */
  move(from: number, to: number): boolean {
    return this.#slides?.move(from, to) ?? false;
  }

  removeRecording(): boolean {
    return this.#slides?.removeRecording() ?? false;
  }

  removeRecordingFromIds(ids: readonly string[]): boolean {
    return this.#slides?.removeRecordingFromIds(ids) ?? false;
  }

  /**
   * Returns as soon as the engine has answered. The thumbnails load afterwards in the background,
   * and only if something changed, so true doesn't mean that the new pictures are in the list.
   */
  changeBackground(ids: readonly string[], background: SlideBackground, option?: unknown): boolean {
    const hasChanged = this.#slides?.changeBackground(ids, toEngineBackground(background), option) ?? false;
    if (hasChanged) this.#loading(this.loadThumbnailsForSlides(ids));
    return hasChanged;
  }

  getBackgroundFor(id: string): SlideBackground | undefined {
    const found = this.#slides?.getBackgroundFor(id);
    return found && fromEngineBackground(found);
  }

  hasVisibleDrawingAnnotations(id: string): boolean {
    return this.#slides?.hasVisibleDrawingAnnotations(id) ?? false;
  }

  /**
   * The fallback is 1 while that of getVideoObjectsCount is 0, so without a project
   * canAddVideoToCurrentSlide compares 0 < 1 and gives true.
   */
  getMaximumVideoObjectsCountPerSlide(): number {
    return this.#slides?.getMaximumVideoObjectsCountPerSlide() ?? 1;
  }

  getVideoObjectsCount(id: string): number {
    return this.#slides?.getVideoObjectsCount(id) ?? 0;
  }

  /**
   * The limit itself is excluded: with a maximum of 1, a slide that has one video gives 1 < 1, so
   * no other can be added.
   */
  canAddVideoToCurrentSlide(): boolean {
    return this.getVideoObjectsCount(this.#state.currentId) < this.getMaximumVideoObjectsCountPerSlide();
  }

  getMaximumSimultaneouslyRecordedVideoObjectsCountPerSlide(): number {
    return this.#slides?.getMaximumSimultaneouslyRecordedVideoObjectsCountPerSlide() ?? 1;
  }

  getSimultaneouslyRecordedVideoObjectsCount(id: string): number {
    return this.#slides?.getSimultaneouslyRecordedVideoObjectsCount(id) ?? 0;
  }

  /**
   * Compares the videos recorded at the same time, which have a count and a limit of their own,
   * apart from those in canAddVideoToCurrentSlide.
   */
  canAddVideoFromCameraToCurrentSlide(): boolean {
    const count = this.getSimultaneouslyRecordedVideoObjectsCount(this.#state.currentId);
    return count < this.getMaximumSimultaneouslyRecordedVideoObjectsCountPerSlide();
  }

  /**
   * Being async, it gives a promise even without a project, and an error thrown by the engine
   * becomes a rejection. The catch in getThumbnailBase64 relies on both.
   */
  async getThumbnail(id: string): Promise<Blob | undefined> {
    return this.#slides?.getThumbnail(id);
  }

  /** Returns a data URL, or undefined if there is no picture. */
  async getThumbnailBase64(id: string): Promise<string | undefined> {
    // A failed drawing counts as no picture, so one bad slide doesn't stop the loop in
    // loadThumbnailsForSlides.
    return blobToDataUrl(await this.getThumbnail(id).catch(() => undefined));
  }

  /** Makes the engine draw the thumbnails again. */
  updateThumbnails(ids: readonly string[]): void {
    this.#slides?.updateThumbnails(ids);
  }

  /**
   * Does nothing for an unknown id, or for a slide whose picture is present and up to date, unless
   * forced.
   */
  async loadSlideThumbnail(id: string, force = false): Promise<void> {
    const slide = this.getSlideById(id);
    if (!slide || !(force || !slide.thumbnailBase64 || slide.needsUpdate)) return;
    // A change while the thumbnail is being drawn sets it again.
    this.#changeSlide(id, { needsUpdate: false });
    // The list is read again after the wait, so changes made meanwhile are kept and a slide
    // removed meanwhile isn't brought back. If no picture came, undefined is stored and the next
    // load tries again.
    this.#changeSlide(id, { thumbnailBase64: await this.getThumbnailBase64(id) });
  }

  /** Loads them one after the other, in the given order. */
  async loadThumbnailsForSlides(ids: readonly string[]): Promise<void> {
    this.updateThumbnails(ids);
    // Without force, slides with an up-to-date picture are skipped, and so are ids that have left
    // the list since the loop began.
    for (const id of ids) await this.loadSlideThumbnail(id);
  }

  /**
   * Takes the window from the store, so a new window has to be stored before this is called.
   */
  loadThumbnailsForVisibleSlides(): Promise<void> {
    return this.loadThumbnailsForSlides(this.#state.visibleSlides.map(({ id }) => id));
  }

  /** Marks the slide's thumbnail as out of date, if it has one. */
  markSlideNeedsUpdate(id: string): void {
    const slide = this.getSlideById(id);
    if (slide?.thumbnailBase64 && !slide.needsUpdate) this.#changeSlide(id, { needsUpdate: true });
  }

  /**
   * Returns a copy, so that a caller who alters it doesn't alter the store. Changes have to go
   * through #changeSlide.
   */
  getSlideById(id: string): SlideListItem | undefined {
    const found = this.#state.allSlides.find((slide) => slide.id === id);
    return found && { ...found };
  }

  /**
   * An unchanged size returns early, which avoids loading the thumbnails again. While the sorter
   * is closed, a new size is stored but no thumbnails are loaded.
   */
  setVisibleSlidesMax(count: number): void {
    if (count === this.#state.visibleSlidesMax) return;
    this.store?.setState({ visibleSlidesMax: count });
    this.#showWindow();
  }

  /** Sets the first slide in view. While the sorter is closed, the index is only stored. */
  setVisibleSlideIndex(start: number): void {
    this.store?.setState({ visibleSlidesStartIndex: start });
    this.#showWindow();
  }

  /**
   * Moves the window relative to where it starts now: from index 3, a step of 2 asks for index 5.
   */
  showNextVisibleSlide(step = 1): void {
    this.setVisibleSlideIndex(this.#state.visibleSlidesStartIndex + step);
  }

  /**
   * A negative step moves the window back: from index 3, the default step asks for index 2.
   */
  showPreviousVisibleSlide(step = 1): void {
    this.showNextVisibleSlide(-step);
  }

  /**
   * Moves the window only if startThatShows gives another start, because setVisibleSlideIndex
   * loads thumbnails when the sorter is open.
   */
  ensureCurrentSlideVisible(): void {
    const { currentIndex, visibleSlidesStartIndex, visibleSlidesMax } = this.#state;
    const start = startThatShows(currentIndex, visibleSlidesStartIndex, visibleSlidesMax);
    if (start !== visibleSlidesStartIndex) this.setVisibleSlideIndex(start);
  }

  centerVisibleSlidesAroundCurrent(): void {
    const { currentIndex, visibleSlidesStartIndex, visibleSlidesMax, allSlides } = this.#state;
    const start = centeredStart(currentIndex, visibleSlidesMax, allSlides.length);
    if (start !== visibleSlidesStartIndex) this.setVisibleSlideIndex(start);
  }

  /**
   * The comparison holds only for a known slide in the opposite state. For an unknown id the left
   * side is undefined, which equals neither true nor false, so nothing is written.
   */
  setSlideSelected(id: string, isSelected: boolean): void {
    if (this.getSlideById(id)?.isSelected === !isSelected) this.#changeSlide(id, { isSelected });
  }

  toggleSlideSelected(id: string): void {
    const slide = this.getSlideById(id);
    if (slide) this.setSlideSelected(id, !slide.isSelected);
  }

  /**
   * Changes all slides in a single write, where a call of setSlideSelected for each would write
   * the store once per slide.
   */
  selectAllSlides(): void {
    this.#setList(this.#state.allSlides.map((slide) => ({ ...slide, isSelected: true })));
  }

  deselectAllSlides(): void {
    this.#setList(this.#state.allSlides.map((slide) => ({ ...slide, isSelected: false })));
  }

  /**
   * Opening centres the window on the current slide. Closing leaves the start index as it is but
   * clears the selection.
   */
  setSlideSorterOpen(isSlideSorterOpen: boolean): void {
    const { currentIndex, visibleSlidesMax, allSlides } = this.#state;
    const visibleSlidesStartIndex = centeredStart(currentIndex, visibleSlidesMax, allSlides.length);
    // The open flag has to be stored before #showWindow runs, which returns at once while it is
    // false. When closing, the spread of false adds nothing.
    this.store?.setState({ isSlideSorterOpen, ...(isSlideSorterOpen && { visibleSlidesStartIndex }) });
    if (isSlideSorterOpen) this.#showWindow();
    else this.deselectAllSlides();
  }

  /** Keeps the thumbnails of slides that the new project has too. The selection isn't kept. */
  protected override initialize(options: ModuleOptions<ProjectContext, SlidesState>): void {
    // Taken from the old store before that is replaced below. Marking the pictures as out of date
    // lets the old ones show until new ones are loaded.
    const before = this.#state.allSlides.map((slide) => ({ ...slide, isSelected: false, needsUpdate: true }));
    this.context = options.context;
    // The new context has to be set by now, because #listSlides goes through the slides of the new
    // project and uses the old list only to look up thumbnails.
    const allSlides = this.#listSlides(before);
    const { visibleSlidesMax: size } = defaultSlidesState;
    const sorter = { allSlides, visibleSlides: slidesInWindow(allSlides, 0, size) };
    // From here until the new store is assigned, #state gives the defaults and not the values of
    // the previous project.
    this.store = undefined;
    this.store = new ModuleStore(() => ({ ...this.snapshot(), ...sorter }), this.defaults, options.onChange);
  }

  /** Keeps the store, so that the last state can still be read. */
  protected override destroy(): void {
    this.store?.destroy();
    this.context = undefined;
  }

  /**
   * The base class takes the notification first, then the sorter's part follows, for the slides
   * domain only.
   */
  protected override notify(notification: EngineNotification): void {
    super.notify(notification);
    const { domain, type, value } = notification;
    if (domain.value !== NotificationDomain.Slides) return;
    const { isSlideSorterOpen } = this.#state;
    if (type === Type.DidChangeSlides) {
      // The new list, and with it the window, is stored before the thumbnails are requested,
      // because the loading reads the window from the store.
      this.#setList(this.#listSlides(this.#state.allSlides));
      if (isSlideSorterOpen) this.#loading(this.loadThumbnailsForVisibleSlides());
    } else if (type === Type.DidChangeCurrentSlideId) {
      // Rebuilds the list so that the mark of the current slide moves to the new one.
      this.#setList(this.#listSlides(this.#state.allSlides));
    } else if (type === Type.DidChangeCurrentSlideIndex) {
      this.ensureCurrentSlideVisible();
    } else if (type === Type.DidUpdateSlideThumbnail) {
      const { uniqueId } = value as { uniqueId: string };
      this.markSlideNeedsUpdate(uniqueId);
      // Loads this one picture directly. Going through loadThumbnailsForSlides would ask the
      // engine to draw it once more. While the sorter is closed, the mark set above waits for a
      // later load.
      if (isSlideSorterOpen) this.#loading(this.loadSlideThumbnail(uniqueId));
    }
  }

  get #slides(): Slides | undefined {
    return this.context?.slides;
  }

  get #state(): SlidesState {
    return this.store?.getState() ?? this.defaults;
  }

  /** Joins the engine's slides with what the sorter knows of them. */
  #listSlides(known: readonly SlideListItem[]): SlideListItem[] {
    // Matched by id, because an index changes when slides move. If the third slide goes to the
    // front, it gets index 0 and keeps its thumbnail and selection. Slides that the engine no
    // longer has drop out.
    const byId = new Map(known.map((slide) => [slide.id, slide]));
    return this.all.map(({ id, hasRecording, recordingDuration }, index) => {
      // A slide that wasn't known before starts without a thumbnail and unselected.
      const { thumbnailBase64, needsUpdate = false, isSelected = false } = byId.get(id) ?? {};
      const isCurrentSlide = id === this.currentId;
      const recordingDurationSec = recordingDuration;
      return {
        index,
        id,
        hasRecording,
        recordingDurationSec,
        thumbnailBase64,
        needsUpdate,
        isSelected,
        isCurrentSlide,
      };
    });
  }

  /**
   * Replaces one slide by a changed copy. An unknown id writes nothing, as can happen when a
   * thumbnail arrives after its slide was removed.
   */
  #changeSlide(id: string, values: Partial<SlideListItem>): void {
    const { allSlides } = this.#state;
    if (allSlides.some((slide) => slide.id === id)) {
      this.#setList(allSlides.map((slide) => (slide.id === id ? { ...slide, ...values } : slide)));
    }
  }

  /**
   * Writes the list and what depends on it together, so a reader never sees a selection that
   * belongs to another list. The selected ids follow the order of the slides, not that of the
   * clicks: selecting the third and then the first gives the first, then the third.
   */
  #setList(slides: readonly SlideListItem[]): void {
    const allSlides = slides.map((slide) => ({ ...slide, isCurrentSlide: slide.id === this.currentId }));
    const selectedSlides = allSlides.filter(({ isSelected }) => isSelected);
    const { visibleSlidesStartIndex, visibleSlidesMax } = this.#state;
    this.store?.setState({
      allSlides,
      selectedSlides,
      selectedSlideIds: selectedSlides.map(({ id }) => id),
      ...windowAt(allSlides, visibleSlidesStartIndex, visibleSlidesMax),
    });
  }

  #showWindow(): void {
    const { allSlides, visibleSlidesStartIndex, visibleSlidesMax, isSlideSorterOpen } = this.#state;
    if (!isSlideSorterOpen) return;
    // Stored before the loading starts, which takes the visible slides from the store.
    this.store?.setState(windowAt(allSlides, visibleSlidesStartIndex, visibleSlidesMax));
    this.#loading(this.loadThumbnailsForVisibleSlides());
  }

  /**
   * Lets callers start a load without waiting for it. The catch keeps a failure from becoming an
   * unhandled rejection.
   */
  #loading(thumbnails: Promise<void>): void {
    thumbnails.catch((error) => console.error('The thumbnails of the slides can’t be shown:', error));
  }
}

// The window isn't stored while the sorter is closed, so it is computed here.
Object.defineProperty(SlidesModule.prototype, 'visibleSlides', {
  // Worked out at each read from the list, the start and the size. Code in the class that reads
  // #state.visibleSlides gets the stored window instead.
  get(this: SlidesModule) {
    return slidesInWindow(this.allSlides, this.visibleSlidesStartIndex, this.visibleSlidesMax);
  },
});

/**
 * Keeps undefined as it is, so add and addAt can be called without a background.
 */
function toEngine(background: SlideBackground | undefined): EngineBackground | undefined {
  return background && toEngineBackground(background);
}
