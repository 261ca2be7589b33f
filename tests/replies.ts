// Creates responses of the servers from the types of the app's calls.
import ts from 'typescript'
import { endpoint, endpoints, type Endpoint } from '../src/api/paths'

const { config } = ts.readConfigFile('tsconfig.json', ts.sys.readFile)
const { options } = ts.convertCompilerOptionsFromJson(config.compilerOptions, '.')
const files = ts.sys.readDirectory('src/api', ['.ts'], ['**/*.test.ts'])
const program = ts.createProgram(files, options)
const checker = program.getTypeChecker()

const isNothing = ({ flags }: ts.Type) => flags & (ts.TypeFlags.Undefined | ts.TypeFlags.Null)
const isRecord = ({ flags }: ts.Type) => flags & (ts.TypeFlags.Object | ts.TypeFlags.Intersection)

/**
 * Creates a value of this type: all its objects, and one entry in each list. `valueFor` returns all other values, by the
 * name of their field. List entries for which it returns nothing become empty objects.
 */
function createValue(
  type: ts.Type,
  valueFor: (name: string) => unknown,
  name = '',
  outerTypes: ts.Type[] = [],
): unknown {
  const createInner = (part: ts.Type, fieldName = name) =>
    createValue(part, valueFor, fieldName, [...outerTypes, type])
  if (type.isUnion()) {
    const parts = type.types.filter(part => !isNothing(part))
    return createInner(parts.find(isRecord) ?? parts[0])
  }
  // Other fields can depend on this word, so keep it.
  if (type.isStringLiteral()) return type.value
  if (checker.isArrayType(type))
    return checker.getTypeArguments(type as ts.TypeReference).map(row => createInner(row) ?? {})
  if (!isRecord(type) || outerTypes.includes(type)) return valueFor(name)
  const fields = type.getProperties()
  return Object.fromEntries(
    fields.map(field => [field.name, createInner(checker.getTypeOfSymbol(field), field.name)]),
  )
}

/**
 * Returns a function that creates the response for the path of a request. Its values come from `valueFor`, see
 * `createValue`. If the response is a single value, its name is empty.
 */
export function createReplies(valueFor: (name: string) => unknown) {
  const replies = new Map<string, unknown>()
  function read(node: ts.Node) {
    ts.forEachChild(node, read)
    if (!ts.isCallExpression(node)) return
    const [key] = node.arguments
    const reply = node.typeArguments?.[1]
    if (reply && key && ts.isStringLiteral(key) && endpoints.includes(key.text as Endpoint))
      replies.set(
        endpoint(key.text as Endpoint).path,
        createValue(checker.getTypeFromTypeNode(reply), valueFor),
      )
  }
  for (const file of files) read(program.getSourceFile(file)!)
  // Some paths are the beginning of others, so check the long ones first.
  const paths = [...replies.keys()].sort((one, other) => other.length - one.length)
  return (path: string) => replies.get(paths.find(replyPath => `${path}/`.includes(`${replyPath}/`)) ?? '')
}
