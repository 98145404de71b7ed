/**
 * Chinese names for four codes, among them emoji and script variants.
 */
export const languageNames = {
  emj: '表情符号',
  kazlat: '哈萨克语拉丁文',
  mrj: '西马里语',
  uzbcyr: '乌兹别克西里尔语',
}
