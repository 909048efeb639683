import type { TimerFormatter } from './setting-values.ts';

/** A place that a clock can show the time of. */
export interface TimeZoneEntry {
  countryCode?: string;
  /** Key of the entry: the place in English and its code. Empty for the computer's own time. */
  value: string;
  /** In the language and with the UTC offset at the time of the choice. */
  label?: string;
  /** Name in the time-zone database. */
  zone?: string;
  DST?: 'Yes' | 'No';
}

/** The choice of the computer's own time. */
export const OWN_TIME: TimeZoneEntry = { value: '', label: '' };

/**
 * Key and time zone of every place, in the order of the list. The third value is the id of its name, if that can't be
 * derived from the zone.
 */
const places: readonly (readonly [value: string, zone: string, name?: string])[] = [
  ['Midway Island, UM', 'Pacific/Midway'],
  ['Hawaii, HAST', 'Pacific/Honolulu'],
  ['Alaska, AKST', 'America/Anchorage'],
  ['Pacific Time (US), PT', 'America/Los_Angeles'],
  ['Tijuana, MX', 'America/Tijuana'],
  ['Mountain Time (US), MST', 'America/Denver'],
  ['Chihuahua, CST', 'America/Chihuahua'],
  ['Arizona, AZ', 'America/Phoenix'],
  ['Central Time (US), CT', 'America/Chicago'],
  ['Saskatchewan, CST', 'America/Regina'],
  ['Mexico City, MX', 'America/Mexico_City'],
  ['Monterrey, CDT', 'America/Costa_Rica', 'CostaRica'],
  ['Eastern Time (US), CA', 'America/New_York'],
  ['Bogota, CO', 'America/Bogota'],
  ['Caracas, VE', 'America/Caracas'],
  ['Santiago, CL', 'America/Santiago'],
  ['Newfoundland, AST', 'America/St_Johns'],
  ['Labrador City, NL', 'America/Halifax'],
  ['Brasilia, BRT', 'America/Recife'],
  ['Buenos Aires, AR', 'America/Argentina/Buenos_Aires'],
  ['Greenland, WGT', 'America/Nuuk'],
  ['Mid-Atlantic, GST', 'Atlantic/South_Georgia'],
  ['Azores, PT', 'Atlantic/Azores'],
  ['Cape Verde, CV', 'Atlantic/Cape_Verde'],
  ['Greenwich Mean Time, GMT', 'Africa/Abidjan', 'Coordinated_Universal_Time'],
  ['Dublin, IE', 'Europe/Dublin'],
  ['London, PT', 'Europe/London'],
  ['Casablanca, MA', 'Africa/Casablanca'],
  ['Belgrade, RS', 'Europe/Belgrade'],
  ['Sarajevo, BA', 'Europe/Sarajevo'],
  ['Brussels, BE', 'Europe/Brussels'],
  ['Amsterdam, NL', 'Europe/Amsterdam'],
  ['Berlin, DE', 'Europe/Berlin'],
  ['West Central Africa, NA', 'Africa/Windhoek'],
  ['Cairo, EG', 'Africa/Cairo'],
  ['Helsinki, FI', 'Europe/Helsinki'],
  ['Athens, GR', 'Europe/Athens'],
  ['Minsk, BY', 'Europe/Minsk'],
  ['Jerusalem, IL', 'Asia/Jerusalem'],
  ['Harare, ZW', 'Africa/Harare'],
  ['Moscow, RU', 'Europe/Moscow'],
  ['Kuwait, KW', 'Asia/Kuwait'],
  ['Nairobi, KE', 'Africa/Nairobi'],
  ['Baghdad, IQ', 'Asia/Baghdad'],
  ['Tehran, IR', 'Asia/Tehran'],
  ['Dubai, AE', 'Asia/Dubai'],
  ['Baku, AZ', 'Asia/Baku'],
  ['Yerevan, AM', 'Asia/Yerevan'],
  ['Kabul, AF', 'Asia/Kabul'],
  ['Ekaterinburg, RU', 'Asia/Yekaterinburg'],
  ['Islamabad, PK', 'Asia/Karachi'],
  ['Kathmandu, NP', 'Asia/Kathmandu'],
  ['Almaty, KZ', 'Asia/Almaty'],
  ['Yangon, MM', 'Asia/Yangon'],
  ['Bangkok, TH', 'Asia/Bangkok'],
  ['Jakarta, ID', 'Asia/Jakarta'],
  ['Krasnoyarsk, RU', 'Asia/Krasnoyarsk'],
  ['Beijing, CHN', 'Asia/Shanghai', 'Beijing'],
  ['Hong Kong, HK', 'Asia/Hong_Kong'],
  ['Kuala Lumpur, MY', 'Asia/Kuala_Lumpur'],
  ['Singapore, SG', 'Asia/Singapore'],
  ['Taipei, TW', 'Asia/Taipei'],
  ['Perth, AU', 'Australia/Perth'],
  ['Irkutsk, RU', 'Asia/Irkutsk'],
  ['Seoul, KR', 'Asia/Seoul'],
  ['Tokyo, JP', 'Asia/Tokyo'],
  ['Yakutsk, RU', 'Asia/Yakutsk'],
  ['Darwin, AU', 'Australia/Darwin'],
  ['Adelaide, AU', 'Australia/Adelaide'],
  ['Sydney, AU', 'Australia/Sydney'],
  ['Brisbane, AU', 'Australia/Brisbane'],
  ['Hobart, AU', 'Australia/Hobart'],
  ['Vladivostok, RU', 'Asia/Vladivostok'],
  ['Guam, GU', 'Pacific/Guam'],
  ['Magadan, RU', 'Asia/Magadan'],
  ['New Caledonia, NC', 'Pacific/Noumea'],
  ['Fiji Islands, FJ', 'Pacific/Fiji'],
  ['Marshall Islands, MHT', 'Pacific/Majuro'],
  ['Auckland, NZ', 'Pacific/Auckland'],
  ["Nuku 'alofa, NZ", 'Pacific/Tongatapu', 'Nuku_alofa'],
  ['Rome, IT', 'Europe/Rome'],
  ['Madrid, ES', 'Europe/Madrid'],
  ['Paris, FR', 'Europe/Paris'],
  ['Vienna, AT', 'Europe/Vienna'],
  ['Brazzaville, CG', 'Africa/Brazzaville'],
  ['Kyiv, UA', 'Europe/Kyiv'],
  ['Amman, JO', 'Asia/Amman'],
  ['Oral, KZ', 'Asia/Oral'],
  ['Kolkata, IN', 'Asia/Calcutta', 'Kolkata'],
  ['Colombo, LK', 'Asia/Colombo'],
  ['New Delhi, IN', 'Asia/Calcutta', 'New_Delhi'],
  ['Shanghai, CN', 'Asia/Shanghai'],
  ['Tongatapu, TO', 'Pacific/Tongatapu'],
  ['Sao Paulo, BR', 'America/Sao_Paulo'],
  ['Montevideo, UY', 'America/Montevideo'],
  ['Manaus, BR', 'America/Manaus'],
  ['Barbados, BB', 'America/Barbados'],
  ['Beirut, LB', 'Asia/Beirut'],
  ['Tbilisi, GE', 'Asia/Tbilisi'],
  ['Istanbul, TR', 'Europe/Istanbul'],
];

export const timeZoneValues: readonly string[] = places.map(([value]) => value);

export function getTimeZoneList(formatter: TimerFormatter, now = Date.now()): TimeZoneEntry[] {
  return places.map((place) => entryOf(place, formatter, now));
}

/**
 * Returns the entry for a stored choice in the language of the page. For an unknown choice, returns the entry of the
 * computer's time zone.
 */
export function getTimeZone(stored: TimeZoneEntry, formatter: TimerFormatter, now = Date.now()): TimeZoneEntry {
  if (stored.value === '') return OWN_TIME;
  const place = places.find(([value]) => value === stored.value);
  return place ? entryOf(place, formatter, now) : getOwnTimeZone(formatter, now);
}

/** Finds an entry for the computer's time zone: the same zone, or one with the same time all year. */
export function getOwnTimeZone(formatter: TimerFormatter, now = Date.now(), own = ownZone()): TimeZoneEntry {
  const place =
    places.find(([, zone]) => canonical(zone) === canonical(own)) ??
    places.find(([, zone]) => isSameAllYear(zone, own, now));
  return place ? entryOf(place, formatter, now) : OWN_TIME;
}

function entryOf([value, zone, name]: (typeof places)[number], formatter: TimerFormatter, now: number): TimeZoneEntry {
  const place = formatter.formatAnyMessage({ id: `timeZone.${name ?? zone.split('/').at(-1)}` });
  const year = new Date(now).getFullYear();
  return {
    // Tijuana's code isn't the one in its key, because other hosts expect the old one.
    countryCode: value === 'Tijuana, MX' ? 'PST' : value.split(', ').at(-1)!,
    value,
    label: value.endsWith(', GMT')
      ? place
      : `${place} ${formatter.formatMessage({ id: 'timeZone.GMT' })} ${offsetAt(zone, now)}`,
    zone,
    DST: offsetAt(zone, Date.UTC(year, 0, 1)) === offsetAt(zone, Date.UTC(year, 6, 1)) ? 'No' : 'Yes',
  };
}

const DAY = 24 * 60 * 60 * 1000;

function isSameAllYear(one: string, other: string, now: number): boolean {
  return Array.from({ length: 366 }, (_, day) => now + day * DAY).every(
    (time) => offsetAt(one, time) === offsetAt(other, time),
  );
}

function ownZone(): string {
  return new Intl.DateTimeFormat().resolvedOptions().timeZone;
}

/** Some time zones have several names. This returns the one that browsers use. */
function canonical(zone: string): string {
  return offsetFormat(zone).resolvedOptions().timeZone;
}

const offsetFormats = new Map<string, Intl.DateTimeFormat>();

function offsetFormat(zone: string): Intl.DateTimeFormat {
  let format = offsetFormats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat('en', { timeZone: zone, timeZoneName: 'longOffset' });
    offsetFormats.set(zone, format);
  }
  return format;
}

/** "+05:45" */
function offsetAt(zone: string, time: number): string {
  const name = offsetFormat(zone)
    .formatToParts(time)
    .find((part) => part.type === 'timeZoneName')!.value;
  return name.slice('GMT'.length) || '+00:00';
}
