/**
 * Chinese texts for the outcome of a model import, where the placeholder {{model}} must keep its
 * name.
 */
export const download = {
  import: {
    done: '成功导入模型 {{model}}',
    unknownFile: '无法识别模型文件，请检查文件名是否正确',
    alreadyThere: '模型已存在',
    failed: '导入失败',
  },
}
