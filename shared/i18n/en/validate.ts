/**
 * English texts for failed field checks; three end in a colon and a space so that a limit can
 * follow directly.
 */
export const validate = {
  required: 'This field is required',
  tooMin: 'The current length is less than the required minimum: ',
  tooMax: 'The current length is greater than the required maximum: ',
  notIntRange: 'The current value is not within the allowed range: ',
}
