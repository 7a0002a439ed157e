namespace Client;

/// <summary>Writes the names of two players onto their photo, one on each side.</summary>
public abstract class PictureNames : Component
{
    public TextInWorld p1NameText;
    public TextInWorld p2NameText;
    public TextInWorld oneNameText;
    public Camera uiCamera;

    public void ShowNames(string p1Name, string p2Name, string middleText)
    {
        (p1NameText.Text, p2NameText.Text, oneNameText.Text) = (p1Name, p2Name, middleText);
        // Narrow photos have less space for the names, so move them inwards and limit their width.
        var side = uiCamera.HalfHeight * uiCamera.Aspect;
        foreach (var name in new[] { p1NameText, p2NameText })
        {
            var place = name.Transform.LocalPosition;
            name.Transform.LocalPosition = place with { X = Math.Clamp(place.X, -0.55f * side, 0.55f * side) };
            name.Widest = MathF.Min(name.Widest, 0.8f * side);
        }
    }
}
