using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Effects;

/// <summary>The look of a teleport: an entry or an exit, which flashes when a piece goes through.</summary>
public sealed class TeleportDirector : Component
{
    /// <summary>The entry, then the exit.</summary>
    public Sprite[] sprites = [];
    public SpriteInWorld picture;
    public Animator? director;

    public void SetTeleport(bool enter)
    {
        if (sprites.Length > 1) picture.Sprite = sprites[enter ? 0 : 1];
    }

    public void StartTeleport(Item item)
    {
        director?.SetTrigger("pass");
        item.anim?.SetTrigger("bonus_appear");
    }
}
