using System.Numerics;
using Drawing;
using Engine;

// Saves a picture of some templates, or of a scene, as a PNG file. Paths are relative to content/:
//   SceneView shot.png "eye" "target" [seconds=2] [quality=0] [height=720] [follow=PATH] [name=value …] path …
// "follow=PATH" adds a template, such as an avatar, below the target. As in the game, objects that hide it fade out.
// "active=Name" shows an object that is usually hidden, such as the scenery for the ghost contest.
// Several templates stand side by side. "name=value" sets a number on every animator, and "state=Name" plays a state.
// "with=artifacts/publish/App/release/Client.dll" adds the client's components. Run "dotnet publish src/App -c Release" first.
// Without these components, scenes report that they are missing.
if (args.Length < 4)
{
    Console.Error.WriteLine(
        "SceneView shot.png \"eye\" \"target\" [seconds=2] [quality=0] "
            + "[height=720] [follow=PATH] [with=Client.dll] [state=Name] [parameter=1] path …");
    return 1;
}
using var world = new World(seed: 1);
using var _ = world.Enter();
world.Log.Written += line => Console.Error.WriteLine($"{line.Kind} {line.Text}");
world.Assets.ErrorFound += error => Console.Error.WriteLine(error);
world.Assets.Add(new FolderSource("content"));
var options = args[3..].Where(arg => arg.Contains('=')).Select(arg => arg.Split('=', 2)).ToDictionary(pair => pair[0], pair => pair[1]);
if (options.Remove("with", out var library)) ComponentType.Register(System.Reflection.Assembly.LoadFrom(Path.GetFullPath(library)));
options.Remove("active", out var hidden);
options.Remove("follow", out var followed);
var quality = options.Remove("quality", out var level) ? int.Parse(level) : 5;
var seconds = options.Remove("seconds", out var wait) ? float.Parse(wait) : 0.2f;
var height = options.Remove("height", out var lines) ? int.Parse(lines) : 720;
using var window = new GameWindow(world, new WindowSettings { Size = (height * 16 / 9, height), Quality = quality });

var paths = args[3..].Where(arg => !arg.Contains('=')).ToArray();
var things = new List<SceneObject>();
foreach (var path in paths)
{
    if (world.Assets.Find<Template>(path) is not { } template)
    {
        Console.Error.WriteLine($"There is no template \"{path}\".");
        return 1;
    }
    var thing = template.CreateObject();
    if (paths.Length > 1) thing.Transform.Position += new Vector3((things.Count - (paths.Length - 1) / 2f) * 1.3f, 0, 0);
    things.Add(thing);
}
if (hidden is not null)
{
    // Switch off the usual sun, because the scenery shown by the "active" option has a sun of its own.
    foreach (var day in world.FindAll<Sun>().ToArray()) day.Enabled = false;
    things[0].FindBelow(hidden)!.IsActive = true;
}
foreach (var camera in world.FindAll<Camera>().ToArray()) camera.Enabled = false;
if (world.FindAll<Sun>().Count == 0)
{
    var sun = new SceneObject("sun");
    sun.Transform.LocalAngles = new Vector3(48, 150, 0);
    sun.Add<Sun>();
    var floor = new SceneObject("floor");
    floor.Transform.LocalScale = new Vector3(60, 0.01f, 60);
    var model = floor.Add<Model>();
    model.Mesh = Solids.Disc();
    model.Color = new Color(0.62f, 0.82f, 0.49f);
}
var view = new SceneObject("view").Add<Camera>();
view.Transform.Position = Read(args[1]);
view.Transform.LookAt(Read(args[2]));
if (followed is not null)
{
    view.Subject = world.Assets.Find<Template>(followed)!.CreateObject();
    view.Subject.Transform.Position = Read(args[2]) - Vector3.UnitY;
}
foreach (var animator in world.FindAll<Animator>().ToArray())
    foreach (var (name, value) in options)
        if (name == "state") animator.Play(value);
        else animator.SetFloat(name, float.Parse(value));
while (world.Time.Now < seconds) window.TryRunFrame();
window.SavePicture(args[0]);
// Measure the fastest of many frames, because other programs on the machine can only make a frame slower.
var best = TimeSpan.MaxValue;
window.LimitsFrameRate = false;
for (var i = 0; i < 40; i++)
{
    var start = System.Diagnostics.Stopwatch.GetTimestamp();
    window.TryRunFrame();
    if (System.Diagnostics.Stopwatch.GetElapsedTime(start) is var time && time < best) best = time;
}
Console.WriteLine($"{world.FindAll<Model>().Count} models, {window.DrawCalls} draw calls, {best.TotalMilliseconds:0.0} ms a frame");
return 0;

static Vector3 Read(string text)
{
    var numbers = text.Split(' ').Select(word => float.Parse(word)).ToArray();
    return new Vector3(numbers[0], numbers[1], numbers[2]);
}
