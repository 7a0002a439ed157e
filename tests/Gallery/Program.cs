using Gallery;

// Draws windows to pictures: Gallery [part of a sample's name, or a template's path] [folder]. Without a name it draws all.
var wanted = args.ElementAtOrDefault(0) ?? "";
var folder = args.ElementAtOrDefault(1) ?? Path.Combine(Stage.ContentFolder, "..", "artifacts", "gallery");
var sheet = new ContactSheet();
Directory.CreateDirectory(folder);
var faults = 0;
if (wanted.Contains('/'))
{
    Draw(Path.GetFileNameWithoutExtension(wanted), stage =>
    {
        if (World.Current.Assets.Find<Template>(wanted) is { } template) template.Make(UIRoot.Instance.m_Level);
        else stage.Errors.Add($"There is no template \"{wanted}\".");
        stage.Run();
    });
}
foreach (var (type, state) in Sample.All)
    if ($"{type.Name}.{state}".Contains(wanted, StringComparison.OrdinalIgnoreCase)) Draw($"{type.Name}.{state}", stage => Sample.Show(stage, type, state));
foreach (var file in sheet.Save(folder)) Console.WriteLine(file);
return faults == 0 ? 0 : 1;

void Draw(string name, Action<Stage> show)
{
    using var stage = new Stage();
    show(stage);
    var file = Path.Combine(folder, $"{name}.png");
    var picture = stage.Picture();
    File.WriteAllBytes(file, picture);
    sheet.Add(name, picture);
    Console.WriteLine(file);
    foreach (var error in stage.Errors) Console.Error.WriteLine(error);
    faults += stage.Errors.Count;
}
