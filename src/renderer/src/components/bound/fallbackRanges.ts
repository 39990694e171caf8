/** What controls go by until the console tells a range. */
export { RANGES as FALLBACK_RANGES } from '../../../../shared/domain/ranges'
