// Prints the welds of a part in a fixed form, to compare them with an earlier run:
//
//     build/seam run app/scripts/validate.js PART.prt [MASK]
//
// The first lines name the part, so that those of a copy differ there. The mask adds up kinds: 1 fillet, 2 groove, 4 point
// mark, 8 jointmark, 16 plug or slot, 32 user-defined, 64 bead, 128 fill, 256 joint, 512 pipe joint, 1024 surface weld,
// 2048 datum surface, 4096 datum pin, 8192 mirrored or translated. Without one: all.
QVOpen.Test.Welds.Print(args.length ? Number(args[0]) : 0x3FFF, 0.0254, 0.01, false);
