using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Effects;

/// <summary>Shows the entry or exit of a teleport, which flashes when a piece passes through.</summary>
public sealed class TeleportDirector : Component
{
    /// <summary>The sprite of the entry, followed by that of the exit.</summary>
    public Sprite[] sprites = [];
    public SpriteInWorld picture;
    public Animator? director;

    public void SetTeleport(bool isEntry)
    {
        if (sprites.Length > 1) picture.Sprite = sprites[isEntry ? 0 : 1];
    }

    public void StartTeleport(Item piece)
    {
        director?.SetTrigger("pass");
        piece.anim?.SetTrigger("bonus_appear");
    }
}
