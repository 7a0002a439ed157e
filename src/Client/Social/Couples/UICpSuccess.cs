/*
 * Presents a finished ceremony from an Arg that holds both partners, the inviter and the price.
 * OnOpened fills one set of name, vow and portrait for each partner through Show, then fits the
 * photo frame and takes the picture from the park scene's controller. It reports the pop-up last,
 * so an invalid argument is never tracked. OnClickPhoto opens the large photo over this window.
 */
namespace Client;

/// <summary>Congratulates two players who have become a couple, and shows their vows and their photo.</summary>
public sealed class UICpSuccess : UIPopWindow<UICpSuccess.Arg>
{
    public Text Name1;
    public Text Swear1;
    public Text Name2;
    public Text Swear2;
    public Image Head1;
    public Image Head2;
    public Image CpPhoto;
    public UIRect PhotoBaseRect;

    protected override void OnOpened(Arg? arg)
    {
        // The pattern needs exactly two partners. A null argument or any other count closes the
        // window.
        if (arg is not { Infos: [var first, var second] } couple)
        {
            Close();
            return;
        }
        Show(first, Name1, Swear1, Head1);
        Show(second, Name2, Swear2, Head2);
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>() is { } park)
        {
            var screen = World.Surface.Size;
            // Keeps the frame's height and gives it the screen's proportions, so a frame 540 high
            // on a 1920 by 1080 screen becomes 960 wide.
            PhotoBaseRect.Size = PhotoBaseRect.Size with { X = PhotoBaseRect.Size.Y * screen.X / screen.Y };
            CpPhoto.Sprite = park.cpPhoto;
        }
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", "cp_success"), ("param1", couple.InviterUid), ("param2", couple.Price));
    }

    public void OnClickPhoto() => UIManager.Instance.ShowSubPopWindow(UIDef.UICpPhoto);

    private static void Show(ItemInfo partner, Text nameText, Text vowText, Image portrait)
    {
        (nameText.Value, vowText.Value) = (partner.Name, partner.Swear);
        Util.ShowHeadPic(portrait, partner.Avatar, laughs: true);
    }

    /// <param name="Swear">The vow that this partner has written.</param>
    public sealed record ItemInfo(string Name, string Swear, int Avatar);

    public sealed record Arg(ItemInfo[] Infos, long InviterUid, long Price);
}
