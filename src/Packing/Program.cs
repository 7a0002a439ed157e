using System.Diagnostics;
using Packing;

// Packs the content folder for players: Packing <content> <out>. Says nothing when there is nothing new.
var watch = Stopwatch.StartNew();
if (args.Length != 2)
{
    Console.Error.WriteLine("usage: Packing <content folder> <output folder>");
    return 2;
}
var errors = new Packer(args[0], args[1]).Run(out var packed);
foreach (var error in errors) Console.Error.WriteLine(error);
if (packed > 0) Console.WriteLine($"Packed {packed} bundles in {watch.Elapsed.TotalSeconds:F1} s.");
return errors.Count == 0 ? 0 : 1;
