using System.Numerics;
using System.Reflection;
using System.Xml.Linq;
using Engine.Tests;
using Gallery;

// Draws windows to pictures: Gallery [part of a sample's name, or a template's path] [folder] [WIDTHxHEIGHT]. Without a name it
// draws all; "parts" draws what windows are made of, each with what it takes.
var wanted = args.ElementAtOrDefault(0) ?? "";
var folder = args.ElementAtOrDefault(1) ?? Path.Combine(Stage.ContentFolder, "..", "artifacts", "gallery");
var size = (args.ElementAtOrDefault(2) ?? "1280x720").Split('x').Select(int.Parse).ToArray();
var sheet = new ContactSheet();
Directory.CreateDirectory(folder);
var faults = 0;
byte[] nothing;
using (var empty = new Stage()) nothing = empty.Picture();
if (wanted.Contains('/'))
{
    Draw(Path.GetFileNameWithoutExtension(wanted), stage =>
    {
        if (World.Current.Assets.Find<Template>(wanted) is { } template) template.Make(UIRoot.Instance.m_Level);
        else stage.Errors.Add($"There is no template \"{wanted}\".");
        stage.Run();
    });
}
if (wanted == "parts")
{
    foreach (var file in Directory.EnumerateFiles(Path.Combine(Stage.ContentFolder, "Theme/Parts")).Order())
    {
        var (name, part) = (Path.GetFileNameWithoutExtension(file), XElement.Load(file));
        Draw(
            string.Join(' ', part.Attributes().Select(setting => setting.Name.LocalName).Prepend(name)),
            stage => ShowPart(stage, name, part));
    }
}
foreach (var (type, state) in Sample.All)
    if ($"{type.Name}.{state}".Contains(wanted, StringComparison.OrdinalIgnoreCase))
        Draw($"{type.Name}.{state}", stage => Sample.Show(stage, type, state));
foreach (var file in sheet.Save(folder)) Console.WriteLine(file);
return faults == 0 ? 0 : 1;

void Draw(string name, Action<Stage> show)
{
    using var stage = new Stage();
    stage.World.Surface.Resize(size[0], size[1]);
    try
    {
        show(stage);
    }
    catch (Exception failure)
    {
        // What is wrong in a template is told first: it mostly explains the rest.
        stage.Errors.Add($"{name}: {(failure as TargetInvocationException)?.InnerException ?? failure}");
    }
    var file = Path.Combine(folder, $"{name}.png");
    var picture = stage.Picture();
    // Some parts only arrange others, or stand in the world.
    if (wanted == "parts" && picture.AsSpan().SequenceEqual(nothing)) return;
    File.WriteAllBytes(file, picture);
    sheet.Add(name, picture);
    Console.WriteLine(file);
    foreach (var error in stage.Errors) Console.Error.WriteLine(error);
    faults += stage.Errors.Count;
}

static void ShowPart(Stage stage, string name, XElement part)
{
    var words = new[] { "text", "title", "value", "hint" }.Where(
        word => part.Attribute(word) is { Value: "" }).Select(word => $"{word}=\"示例\"");
    stage.World.Assets.Add(new TextSource("Assets/part.prefab", $"<{name} {string.Join(' ', words)}/>"));
    if (stage.World.Assets.Find<Template>("Assets/part.prefab")?.Make(UIRoot.Instance.m_Level) is not { } thing) return;
    stage.Run();
    if (thing.Get<UIRect>() is not { Width: > 0, Height: > 0 } rect) return;
    // Small ones are seen large.
    thing.Transform.LocalScale = new Vector3(
        0.8f * Math.Min(stage.World.Surface.Width / rect.Width, stage.World.Surface.Height / rect.Height));
    stage.Run();
    // Alone, some miss the window that they are made for.
    stage.Errors.Clear();
}
