"""Reads a DXF file from standard input with ezdxf and prints what ezdxf.ts expects, as JSON."""
import json
import pathlib
import sys
import tempfile
import time

import ezdxf
from ezdxf.audit import AuditError
from ezdxf.lldxf.encoding import decode_dxf_unicode
from ezdxf.lldxf.validator import is_valid_layer_name


def plain(value):
    if isinstance(value, str):
        return decode_dxf_unicode(value)
    return value if isinstance(value, (int, float)) else list(value)


def describe(entity):
    facts = {name: plain(value) for name, value in entity.dxfattribs().items() if value is not None}
    if entity.dxftype() == "MTEXT":
        facts["text"] = plain(entity.text)
    return {**facts, "type": entity.dxftype()}


def is_false_alarm(finding):
    """The audit judges a layer name without decoding it, and so objects to the backslash of a Unicode escape."""
    return finding.code == AuditError.INVALID_LAYER_NAME and is_valid_layer_name(plain(finding.entity.dxf.layer))


def report(document):
    audit = document.audit()
    return {
        "version": document.dxfversion,
        "units": document.units,
        "problems": [finding.message for finding in audit.errors + audit.fixes if not is_false_alarm(finding)],
        "layers": [plain(layer.dxf.name) for layer in document.layers],
        "entities": [describe(entity) for entity in document.modelspace()],
    }


with tempfile.TemporaryDirectory() as folder:
    path = pathlib.Path(folder, "drawing.dxf")
    path.write_bytes(sys.stdin.buffer.read())
    start = time.perf_counter()
    document = ezdxf.readfile(path)
    milliseconds = (time.perf_counter() - start) * 1000

json.dump(milliseconds if sys.argv[1] == "time" else report(document), sys.stdout)
