using System.Diagnostics;
using Packing;

// Packs the game's content for players. The arguments are the content folder and the output folder. If nothing has changed, the program
// prints nothing.
var watch = Stopwatch.StartNew();
if (args.Length != 2)
{
    Console.Error.WriteLine("usage: Packing <content folder> <output folder>");
    return 2;
}
var errors = new Packer(args[0], args[1]).PackChangedContent(out var packed);
foreach (var error in errors) Console.Error.WriteLine(error);
if (packed > 0) Console.WriteLine($"Packed {packed} bundles in {watch.Elapsed.TotalSeconds:F1} s.");
return errors.Count == 0 ? 0 : 1;
