using System.Numerics;
using System.Reflection;
using System.Xml.Linq;
using Engine.Tests;
using Gallery;

// Saves pictures of the game's windows: Gallery [WHAT] [FOLDER] [WIDTHxHEIGHT]
//   WHAT is a part of a sample's name, or the path of a template. Without it, all windows are drawn.
//   With "parts", the building blocks of windows are drawn, and their settings are listed.
var wanted = args.ElementAtOrDefault(0) ?? "";
var folder = args.ElementAtOrDefault(1) ?? Path.Combine(Stage.ContentFolder, "..", "artifacts", "gallery");
var size = (args.ElementAtOrDefault(2) ?? "1280x720").Split('x').Select(int.Parse).ToArray();
var sheet = new ContactSheet();
Directory.CreateDirectory(folder);
var faults = 0;
byte[] nothing;
using (var empty = new Stage()) nothing = empty.TakePicture();
if (wanted.Contains('/'))
{
    Draw(Path.GetFileNameWithoutExtension(wanted), stage =>
    {
        if (World.Current.Assets.Find<Template>(wanted) is { } template) template.CreateObject(UIRoot.Instance.m_Level);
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
        Draw($"{type.Name}.{state}", stage => Sample.OpenSampleWindow(stage, type, state));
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
        // Add this error last, because the errors from the template usually explain it.
        stage.Errors.Add($"{name}: {(failure as TargetInvocationException)?.InnerException ?? failure}");
    }
    var file = Path.Combine(folder, $"{name}.png");
    var picture = stage.TakePicture();
    // Skip parts that draw nothing by themselves, for example because they only arrange others.
    if (wanted == "parts" && picture.AsSpan().SequenceEqual(nothing)) return;
    File.WriteAllBytes(file, picture);
    sheet.AddWindow(name, picture);
    Console.WriteLine(file);
    foreach (var error in stage.Errors) Console.Error.WriteLine(error);
    faults += stage.Errors.Count;
}

static void ShowPart(Stage stage, string name, XElement part)
{
    var words = new[] { "text", "title", "value", "hint" }.Where(
        word => part.Attribute(word) is { Value: "" }).Select(word => $"{word}=\"示例\"");
    stage.World.Assets.Add(new TextSource("Assets/part.prefab", $"<{name} {string.Join(' ', words)}/>"));
    if (stage.World.Assets.Find<Template>("Assets/part.prefab")?.CreateObject(UIRoot.Instance.m_Level) is not { } thing) return;
    stage.Run();
    if (thing.Get<UIRect>() is not { Width: > 0, Height: > 0 } rect) return;
    // Enlarge the part until it fills most of the picture.
    thing.Transform.LocalScale = new Vector3(
        0.8f * Math.Min(stage.World.Surface.Width / rect.Width, stage.World.Surface.Height / rect.Height));
    stage.Run();
    // Ignore these errors, because some parts complain that their window is missing.
    stage.Errors.Clear();
}
